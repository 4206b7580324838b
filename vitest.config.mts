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

/** On a shared machine a touch or a pointer may come late once; a real fault comes every time. */
const retry = process.env.CI ? 2 : 0;
/** What a test polls for may take several times as long there. */
const patience = { poll: { timeout: 5000 } };

export default defineConfig({
  test: {
    projects: [
      {
        plugins: [typescript],
        test: {
          name: "unit",
          retry,
          expect: patience,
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
          name: "e2e",
          retry,
          expect: patience,
          include: ["simulator/**/*.e2e.ts"],
          benchmark: { include: [] },
          testTimeout: 30_000,
          hookTimeout: 60_000,
        },
      },
    ],
  },
});
