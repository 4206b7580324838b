/** While `./start` runs, a change shows by itself: the bundles are built anew and the open pages are told. */
import { spawn } from "node:child_process";
import { readdirSync, statSync, watch } from "node:fs";
import { join } from "node:path";
import { tellPages } from "./server";

/** Editors write several files at a time. */
const PAUSE = 100;
const isTest = (file: string) => /\.(test|e2e|bench|fixture)\.ts$/.test(file);

let isBuilding = false;
let isStale = false;

function build(): void {
  isStale = isBuilding;
  if (isBuilding) return;
  isBuilding = true;
  const started = Date.now();
  const work = spawn(process.execPath, ["scripts/run.mjs", "scripts/build.ts", "dist", "quick"], {
    stdio: ["ignore", "ignore", "inherit"],
  });
  work.on("close", (code) => {
    isBuilding = false;
    if (isStale) {
      build();
      return;
    }
    console.log(code ? "✗ Not built" : `→ Built in ${((Date.now() - started) / 1000).toFixed(1)} s`);
    tellPages(code ? "failed" : "phone");
  });
}

/**
 * Calls once for changes that come together. Every folder has a watcher of its own: a recursive one loses the files that
 * git or an editor replaces.
 */
function watchFolder(folder: string, work: () => void): void {
  let timer: NodeJS.Timeout | undefined;
  const follow = (path: string) => {
    watch(path, (type, file) => {
      if (!file || isTest(file)) return;
      clearTimeout(timer);
      timer = setTimeout(work, PAUSE);
      const changed = join(path, file);
      if (type === "rename" && statSync(changed, { throwIfNoEntry: false })?.isDirectory()) follow(changed);
    });
    for (const inside of readdirSync(path, { withFileTypes: true })) {
      if (inside.isDirectory()) follow(join(path, inside.name));
    }
  };
  follow(folder);
}

export function watchFiles(): void {
  for (const folder of ["src", "css", "html", "images"]) watchFolder(folder, build);
  watchFolder("simulator", () => tellPages("simulator"));
}
