/** Writes the entry of a bundle whose first widget needs only a part of it: the other modules are made when asked for. */
import { readFileSync } from "node:fs";
import { type BuildOptions, build, type StdinOptions } from "esbuild";

/** What a module does at its load, and so not further in. */
const PUBLISHED = /^(?:\S.* )?(?:@scriptClass|publish|defineMixin)\(\s*(?:"([^"]+)"|([A-Z_]+)\b)/gm;

const findModules = async (entry: string, script: BuildOptions): Promise<string[]> =>
  Object.keys((await build({ ...script, entryPoints: [entry], write: false, metafile: true })).metafile!.inputs);

/** `first` and `whole` are entries, of what is there from the start and of all that the bundle carries. */
export async function announceLater(first: string, whole: string, script: BuildOptions): Promise<StdinOptions> {
  const [eager, all] = await Promise.all([first, whole].map((entry) => findModules(entry, script)));
  const modules = new Map<string, string>();
  for (const file of all!.filter((file) => file !== whole && !eager!.includes(file))) {
    const code = readFileSync(file, "utf8");
    for (const [, text, constant] of code.matchAll(PUBLISHED)) {
      const name = text ?? new RegExp(`^const ${constant} = "([^"]+)"`, "m").exec(code)![1]!;
      if (modules.has(name)) throw new Error(`${file}: "${name}" has a module already.`);
      modules.set(name, file);
    }
  }
  const lines = [...modules].map(([name, file]) => `announce("${name}", () => require("./${file}"));`);
  const contents = [`import "./${first}";`, `import { announce } from "./src/core/announce";`, ...lines].join("\n");
  return { contents, resolveDir: "." };
}
