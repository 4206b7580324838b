/**
 * Serves the simulator to all end-to-end tests of a run, so that its scripts are compiled once. The tests open the pages of
 * the last build: `./test` makes a new one first, `npx vitest` doesn't.
 */
import type { TestProject } from "vitest/node";
import { forgetScripts, serve } from "../server";

export default async function startServer(project: TestProject): Promise<() => void> {
  const { address, stop } = await serve();
  process.env.SIMULATOR = address;
  project.onTestsRerun(async () => forgetScripts());
  return stop;
}
