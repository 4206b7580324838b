/** Writes dist/, the folder that a phone app ships as it is: `build.ts [FOLDER [quick]]`. */
import { cpSync, existsSync, mkdirSync, readdirSync, renameSync, rmSync, statSync } from "node:fs";
import { basename, dirname, join } from "node:path";
import { type BuildOptions, build } from "esbuild";
import { DENSITIES } from "../src/core/density";
import { announceLater } from "./laterModules";

const [, , target = "dist", isQuick] = process.argv;
/** A quick build is for people at work: the browser's tools show them the written code. What ships has no maps. */
const sourcemap = isQuick ? "linked" : false;
/** The loader page chooses a variant by its debug and minify flags. */
const VARIANTS = [
  { suffix: "", minify: true, sourcemap },
  { suffix: "-noMinify", minify: false, sourcemap: false },
  { suffix: "-debug", minify: true, sourcemap: "inline" },
  { suffix: "-debug-noMinify", minify: false, sourcemap: "inline" },
] as const;
/** The style sheets that the loader page may link: by device class, for every density and for one density. */
const SHEETS = ["all", "phone", "tablet"].flatMap((name) =>
  ["", ...DENSITIES.map((density) => `-${density}`)].map((density) => `android/${name}${density}.css`),
);

/** While somebody waits to see a change, the variant that pages load by themselves is enough. */
const variants = isQuick ? VARIANTS.slice(0, 1) : VARIANTS;
/** The old folder stays until the new one is whole: tests and the simulator may be reading it. */
const out = join(dirname(target), `.dist-${process.pid}`);
mkdirSync(out);
process.on("exit", () => rmSync(out, { recursive: true, force: true }));

const script: BuildOptions = {
  bundle: true,
  format: "iife",
  target: "es2022",
  // The class runtime reads decorators and field defaults this way; member names must stay as written. With the newer
  // decorators the compiler gives undefined to fields without initialiser, which would hide inherited defaults.
  tsconfigRaw: { compilerOptions: { useDefineForClassFields: false, experimentalDecorators: true } },
};
const bundles = readdirSync("src/bundles").filter((file) => file.endsWith(".ts"));
const bundleFile = (file: string, suffix = "") =>
  join(out, "js/bundles", `quib-widgets-${basename(file, ".ts")}${suffix}.js`);

/**
 * A sheet may import others and name pictures, which become part of it. One that has no rules yet is empty. Properties
 * that the oldest web view knows only with a prefix get it here.
 */
const buildSheet = (name: string) =>
  build({
    ...(existsSync(join("css", name))
      ? { entryPoints: [join("css", name)] }
      : { stdin: { contents: "", loader: "css" } }),
    outfile: join(out, "js/quib/css", name),
    target: "chrome110",
    bundle: true,
    minify: true,
    sourcemap,
    loader: { ".png": "dataurl", ".gif": "dataurl", ".svg": "dataurl" },
  });

cpSync("html", join(out, "html"), { recursive: true });
cpSync("images", join(out, "images"), { recursive: true });
cpSync("css/images", join(out, "js/quib/css/images"), { recursive: true });

await Promise.all([
  build({
    ...script,
    entryPoints: ["src/host/loaderPage.ts"],
    outfile: join(out, "html/loader.js"),
    minify: true,
    sourcemap,
  }),
  ...["core.css", ...SHEETS].map(buildSheet),
  ...bundles.map(async (file) => {
    const entry = join("src/bundles", file);
    const first = join("src/bundles/first", file);
    const start = existsSync(first) ? { stdin: await announceLater(first, entry, script) } : { entryPoints: [entry] };
    await Promise.all(
      variants.map(({ suffix, ...options }) =>
        build({ ...script, ...options, ...start, outfile: bundleFile(file, suffix) }),
      ),
    );
  }),
]);

for (const file of bundles) {
  console.log(`${basename(bundleFile(file))}  ${Math.round(statSync(bundleFile(file)).size / 1024)} kB`);
}
const former = `${out}-former`;
if (existsSync(target)) renameSync(target, former);
renameSync(out, target);
rmSync(former, { recursive: true, force: true });
