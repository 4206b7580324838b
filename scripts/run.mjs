// Runs a TypeScript file in Node: node scripts/run.mjs FILE [ARGUMENTS]
import { rmSync } from "node:fs";
import { basename, join } from "node:path";
import { pathToFileURL } from "node:url";
import { build } from "esbuild";

const [file, ...args] = process.argv.slice(2);
// A file of its own for every run: ./start and ./test may run side by side.
const outfile = join("node_modules", ".cache", "scripts", `${basename(file, ".ts")}-${process.pid}.mjs`);
await build({
  entryPoints: [file],
  outfile,
  bundle: true,
  platform: "node",
  format: "esm",
  target: "node20",
  packages: "external",
  sourcemap: "inline",
  tsconfigRaw: { compilerOptions: { useDefineForClassFields: false } },
});
process.argv = [process.argv[0], file, ...args];
try {
  await import(pathToFileURL(outfile).href);
} finally {
  rmSync(outfile);
}
