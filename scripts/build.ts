/** Writes dist/, the folder that a phone app ships as it is. */
import { cpSync, mkdirSync, readdirSync, rmSync, statSync } from "node:fs";
import { basename, join } from "node:path";
import { build } from "esbuild";

/** The loader page chooses a variant by its debug and minify flags. */
const VARIANTS = [
  { suffix: "", minify: true, sourcemap: false },
  { suffix: "-noMinify", minify: false, sourcemap: false },
  { suffix: "-debug", minify: true, sourcemap: "inline" },
  { suffix: "-debug-noMinify", minify: false, sourcemap: "inline" },
] as const;

const out = process.argv[2] ?? "dist";
const bundles = readdirSync("src/bundles").filter((file) => file.endsWith(".ts"));

rmSync(out, { recursive: true, force: true });
mkdirSync(join(out, "js/quib/css"), { recursive: true });
cpSync("html", join(out, "html"), { recursive: true });
cpSync("css/android", join(out, "js/quib/css/android"), { recursive: true });

await Promise.all(
  bundles.flatMap((file) =>
    VARIANTS.map(({ suffix, ...options }) =>
      build({
        entryPoints: [join("src/bundles", file)],
        outfile: join(out, "js/bundles", `quib-widgets-${basename(file, ".ts")}${suffix}.js`),
        bundle: true,
        format: "iife",
        target: "es2022",
        ...options,
        // The class runtime reads decorators and field defaults this way; member names must stay as written.
        tsconfigRaw: { compilerOptions: { useDefineForClassFields: false } },
      }),
    ),
  ),
);

for (const file of bundles) {
  const name = `quib-widgets-${basename(file, ".ts")}`;
  console.log(`${name}.js  ${Math.round(statSync(join(out, "js/bundles", `${name}.js`)).size / 1024)} kB`);
}
