import { execFileSync } from "node:child_process";
import { existsSync } from "node:fs";
import { chromium } from "playwright-core";

/** Chromium without a window of its own needs less than half the processor's time for the same tests. */
const SHELL = "chromium-headless-shell";
const OTHERS = ["chromium", "chromium-browser", "google-chrome"];

function findOnPath(name: string): string | undefined {
  try {
    return execFileSync("which", [name], { encoding: "utf8", stdio: ["ignore", "pipe", "ignore"] }).trim();
  } catch {
    return undefined;
  }
}

/** Playwright has its shell beside its whole Chromium. */
const hasPlaywrightsShell = () =>
  existsSync(chromium.executablePath().replace(/chromium-(\d+).*/, "chromium_headless_shell-$1"));

/** The Chromium that tests drive: the one named by CHROMIUM, else a shell, else any. Nothing stands for Playwright's own. */
export function findChromium(): string | undefined {
  const named = process.env.CHROMIUM || findOnPath(SHELL);
  if (named || hasPlaywrightsShell()) return named;
  for (const name of OTHERS) {
    const found = findOnPath(name);
    if (found) return found;
  }
  throw new Error("No Chromium found: ./test installs one; or put one on the PATH or name it in CHROMIUM.");
}
