/**
 * Builds a bundle whose first widget needs only a part of it. The other modules go as texts into a file beside it, see
 * `src/core/composeLater.ts`.
 */
import { readFileSync, writeFileSync } from "node:fs";
import { type BuildOptions, build, type Metafile, transform } from "esbuild";

type Inputs = Metafile["inputs"];

const COMPOSER = "src/core/composeLater.ts";
const IMPORT = /^import (?:(.+?|\{[^}]*\}) from )?"([^"]+)";$/gm;
const EXPORT = /^export \{([^}]*)\};$/gm;
/** What a module does at its load, and so not further in. */
const PUBLISHED = /(?:^(?:\S.* )?(?:publish|defineMixin)|\bscriptClass)\(\s*(?:"([^"]+)"|([A-Z_]+)\b)/gm;

const findModules = async (entry: string, script: BuildOptions): Promise<Inputs> =>
  (await build({ ...script, entryPoints: [entry], write: false, metafile: true })).metafile!.inputs;

/** "a, b as c" in the words of a pattern or of an object. */
const rename = (list: string, separator: string): string => list.replace(/\s+as\s+/g, separator).trim();

/** The names below which a module puts something into the page. */
function* findNames(code: string): Generator<string> {
  for (const [, name, constant] of code.matchAll(PUBLISHED)) {
    const found = name ?? new RegExp(`^const ${constant} = "([^"]+)"`, "m").exec(code)?.[1];
    if (found) yield found;
  }
}

export async function buildWithLater(
  first: string,
  whole: string,
  script: BuildOptions & { outfile: string },
): Promise<void> {
  const { tsconfigRaw, target } = script;
  const compile = (file: string) =>
    transform(readFileSync(file, "utf8"), { loader: "ts", format: "esm", target, tsconfigRaw });
  const helper = (await transform("@d class A {}", { loader: "ts", format: "esm", target, tsconfigRaw })).code.split(
    "let A",
  )[0]!;

  const [eager, all] = await Promise.all([first, whole].map((entry) => findModules(entry, script)));
  const later = Object.keys(all!).filter((file) => !eager![file] && file !== whole);
  const ids = new Map(later.map((file, id) => [file, id]));
  /** What the later modules import of those that are there from the start: file → exported names. */
  const shared = new Map<string, Set<string>>();
  const names: Record<string, number> = {};

  function idOf(file: string): number {
    if (!ids.has(file)) ids.set(file, ids.size);
    return ids.get(file)!;
  }

  async function writeModule(file: string): Promise<string> {
    const { code } = await compile(file);
    for (const name of findNames(code)) {
      if ((names[name] ??= idOf(file)) !== idOf(file)) throw new Error(`${file}: "${name}" has a module already.`);
    }
    const resolve = (path: string) => all![file]!.imports.find(({ original }) => original === path)!.path;
    let exported = "";
    const body = code
      .replace(helper, "")
      .replace(IMPORT, (_, clause: string | undefined, path: string) => {
        const from = resolve(path);
        const isLater = later.includes(from);
        if (!clause) return isLater ? `need(${idOf(from)});` : "";
        if (!isLater) {
          const wanted = shared.get(from) ?? new Set();
          shared.set(from, wanted);
          if (!clause.startsWith("{")) wanted.add("*");
          else for (const one of clause.slice(1, -1).split(",")) wanted.add(one.trim().split(/\s+as\s+/)[0]!);
        }
        const bound = clause.startsWith("{") ? rename(clause, ": ") : clause.replace("* as ", "");
        return `const ${bound} = need(${idOf(from)});`;
      })
      .replace(EXPORT, (_, list: string) => {
        const entries = list.split(",").map((one) => one.trim().split(/\s+as\s+/));
        exported = entries.map(([local, name = local]) => `${name}: ${local}`).join(", ");
        return "";
      });
    if (/^(import|export) /m.test(body)) throw new Error(`${file}: this way to import or export can't wait.`);
    const made = `(need, __decorateClass) => { "use strict"; ${body}\nreturn { ${exported} }; }`;
    // A function that nobody uses would be left out.
    const { code: small } = await transform(`made = ${made}`, { minify: true, target });
    return `${small.trim().replace(/^made=|;$/g, "")}\n//# sourceURL=${file}`;
  }

  const texts = await Promise.all(later.map(writeModule));
  const here = (file: string) => JSON.stringify(`./${file}`);
  const imports: string[] = [];
  const parts = [...ids].slice(later.length).map(([file]) => {
    const wanted = [...shared.get(file)!].filter(Boolean);
    const id = ids.get(file);
    if (wanted.includes("*")) {
      imports.push(`import * as m${id} from ${here(file)};`);
      return `m${id}`;
    }
    imports.push(`import { ${wanted.map((name) => `${name} as m${id}_${name}`).join(", ")} } from ${here(file)};`);
    return `{ ${wanted.map((name) => `${name}: m${id}_${name}`).join(", ")} }`;
  });
  const contents = [
    `import ${here(first)};`,
    `import { composeLater } from ${here(COMPOSER)};`,
    ...imports,
    helper,
    `composeLater(${later.length}, [${parts.join(",\n")}], ${JSON.stringify(names)}, __decorateClass);`,
  ].join("\n");
  await build({ ...script, stdin: { contents, resolveDir: "." } });
  // Not by the compiler, which may write a text in a way that takes longer to read.
  writeFileSync(script.outfile.replace(/\.js$/, "-later.js"), `laterModules=${JSON.stringify(texts)}`);
}
