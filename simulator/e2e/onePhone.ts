/**
 * For end-to-end tests with one phone each: importing it starts a simulator for the file. After each test the phone is
 * closed, and its page must have been free of errors.
 */
import { afterAll, afterEach, beforeAll, expect } from "vitest";
import { type OpenPhone, type Simulator, startSimulator } from "./browser";
import { type Fingers, useFingers } from "./fingers";

export let simulator: Simulator;
export let phone: OpenPhone;
export let fingers: Fingers;

export async function openPhone(...args: Parameters<Simulator["openPhone"]>): Promise<OpenPhone> {
  phone = await simulator.openPhone(...args);
  fingers = await useFingers(phone);
  return phone;
}

/** The phone shows another sample in the same page; `model` takes the place of members of its grid data. */
export const showReport = (id: string, model = {}): Promise<void> =>
  phone.evaluate(
    (phone, { id, model }) => {
      const report = phone.reports.find((report) => report.id === id)!;
      const configuration: any = report.getConfiguration();
      const changed = { ...configuration, model: { ...configuration.model, ...model } };
      phone.report = { ...report, getConfiguration: () => changed };
      phone.render();
    },
    { id, model },
  );

/** In the page: whether a heat map is painted. */
export const isHeatMapDrawn = `!!document.querySelector(".heatmap-canvas [orgx] path")`;

beforeAll(async () => {
  simulator = await startSimulator();
});
afterEach(async () => {
  // There is none when it could not be opened, and the test says why.
  await phone?.page.close();
  expect(simulator.errors.splice(0)).toEqual([]);
});
afterAll(() => simulator.close());
