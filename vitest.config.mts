import { playwright } from "@vitest/browser-playwright";
import { transform } from "esbuild";
import { defineConfig } from "vitest/config";
import { findChromium } from "./scripts/chromium.ts";

/** Vite's own compiler leaves decorators as they are; this one compiles as the bundles are compiled. */
const typescript = {
  name: "typescript",
  enforce: "pre" as const,
  async transform(code: string, id: string) {
    if (!id.split("?")[0]!.endsWith(".ts")) return;
    const tsconfigRaw = { compilerOptions: { useDefineForClassFields: false, experimentalDecorators: true } };
    return transform(code, { loader: "ts", target: "es2022", sourcemap: true, sourcefile: id, tsconfigRaw });
  },
};

/** A limit ends what hangs, not what waits for a busy processor. */
const limits = { expect: { poll: { timeout: 60_000 } }, testTimeout: 200_000, hookTimeout: 200_000 };

export default defineConfig({
  test: {
    // Faults leave their stack in the console, also where a test makes them. Tests of speed tell what they measured.
    silent: process.env["SPEED"] ? false : "passed-only",
    projects: [
      {
        plugins: [typescript],
        test: {
          ...limits,
          name: "unit",
          include: ["src/**/*.test.ts", "simulator/**/*.test.ts"],
          setupFiles: ["src/testSetup.ts"],
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            viewport: { width: 800, height: 600 },
            provider: playwright({ launchOptions: { executablePath: findChromium() } }),
            instances: [{ browser: "chromium" }],
          },
        },
      },
      {
        plugins: [typescript],
        test: {
          ...limits,
          name: "e2e",
          include: ["simulator/**/*.e2e.ts"],
          benchmark: { include: [] },
          globalSetup: "simulator/e2e/oneServer.ts",
          // A browser keeps two cores busy: with more of them, each waits for the others.
          maxWorkers: "50%",
          // After the unit tests, where files of both kinds are run.
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
});
