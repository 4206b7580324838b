// Runs a TypeScript file in Node: node scripts/run.mjs FILE [ARGUMENTS]
import { mkdirSync } from "node:fs";
import { basename, join } from "node:path";
import { pathToFileURL } from "node:url";
import { build } from "esbuild";

const [file, ...args] = process.argv.slice(2);
const outdir = join("node_modules", ".cache", "scripts");
const outfile = join(outdir, `${basename(file, ".ts")}.mjs`);
mkdirSync(outdir, { recursive: true });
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
await import(pathToFileURL(outfile).href);
