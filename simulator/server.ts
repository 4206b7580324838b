/** Serves the built folder and the simulator's pages on this machine only. */
import { existsSync, readFileSync, statSync } from "node:fs";
import { createServer, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { extname, join, normalize } from "node:path";
import { setTimeout } from "node:timers/promises";
import { build, type Plugin } from "esbuild";

const TYPES: Record<string, string> = {
  ".html": "text/html; charset=utf-8",
  ".js": "text/javascript; charset=utf-8",
  ".css": "text/css; charset=utf-8",
  ".json": "application/json",
  ".png": "image/png",
  ".gif": "image/gif",
  ".svg": "image/svg+xml",
};
/** Runs before the loader page's scripts: the phone app's bridges are there from the start. */
const CONNECT = "<script>parent.phone.connect(window)</script>";

function fileFor(path: string): string | undefined {
  const asked = normalize(decodeURIComponent(path === "/" ? "/index.html" : path));
  return ["simulator", "dist"]
    .map((root) => join(root, asked))
    .find((file) => existsSync(file) && statSync(file).isFile());
}

/** Scripts that are compiled when a page asks for them. */
const SCRIPTS: Record<string, string> = {
  "/main.js": "simulator/main.ts",
  "/gallery.js": "simulator/gallery/gallery.ts",
  "/barList.js": "simulator/barList.fixture.ts",
  "/html/heatmapMockup.js": "simulator/heatmapMockup.fixture.ts",
};
/** A browser reads the sample data as a text in a fraction of the time that it needs for code. */
const dataAsText: Plugin = {
  name: "dataAsText",
  setup({ onLoad }) {
    onLoad({ filter: /\.json$/ }, ({ path }) => ({
      contents: `export default JSON.parse(${JSON.stringify(readFileSync(path, "utf8"))})`,
    }));
  },
};
/** The script's address → what it is compiled to. */
const compiled = new Map<string, Promise<{ code: string; map: string }>>();

/** To be called when a file has changed that they are made of. */
export const forgetScripts = () => compiled.clear();

/** The script of that address, or its source map. */
async function compile(path: string): Promise<string | undefined> {
  const script = path.replace(/\.map$/, "");
  if (!SCRIPTS[script]) return undefined;
  if (!compiled.has(script)) {
    const files = build({
      entryPoints: [SCRIPTS[script]],
      bundle: true,
      write: false,
      outfile: script,
      sourcemap: "linked",
      target: "es2022",
      loader: { ".csv": "text" },
      plugins: [dataAsText],
      tsconfigRaw: { compilerOptions: { useDefineForClassFields: false } },
    }).then(({ outputFiles: [map, code] }) => ({ map: map!.text, code: code!.text }));
    compiled.set(script, files);
  }
  const { code, map } = await compiled.get(script)!;
  return path === script ? code : map;
}

async function read({ pathname, search }: URL): Promise<string | Buffer | undefined> {
  const script = await compile(pathname);
  if (script) return script;
  const file = fileFor(pathname);
  if (!file) return undefined;
  const content = readFileSync(file);
  return search === "?phone" ? content.toString().replace("<head>", `<head>${CONNECT}`) : content;
}

/** What has changed: the page in the phone's web view or the simulator itself; or the build has failed. */
export type Change = "phone" | "simulator" | "failed";
/** The open simulators, which wait for news. */
const listening = new Set<ServerResponse>();

export async function tellPages(change: Change): Promise<void> {
  // The simulator's scripts share code with the phone's.
  forgetScripts();
  // A page that begins anew without its script would stay blank and never hear of the next change.
  if (change === "simulator") await Promise.all(Object.keys(SCRIPTS).map(compile)).catch(() => (change = "failed"));
  for (const page of listening) page.write(`data: ${change}\n\n`);
}

export interface Service {
  address: string;
  stop(): void;
}

export function serve(port = 0): Promise<Service> {
  const server = createServer(async (request, response) => {
    try {
      const address = new URL(request.url ?? "/", "http://localhost");
      if (address.pathname === "/changes") {
        response.writeHead(200, { "content-type": "text/event-stream", "cache-control": "no-store" }).write("\n");
        listening.add(response);
        response.on("close", () => listening.delete(response));
        return;
      }
      // A picture may come late, by as many milliseconds.
      await setTimeout(Number(address.searchParams.get("after")));
      const content = await read(address);
      if (content === undefined) {
        response.writeHead(404).end("Not found");
        return;
      }
      const type = TYPES[extname(address.pathname) || ".html"] ?? "application/octet-stream";
      response.writeHead(200, { "content-type": type, "cache-control": "no-store" }).end(content);
    } catch (error) {
      response.writeHead(500).end(String(error));
    }
  });
  return new Promise((resolve, reject) => {
    server.once("error", reject);
    server.listen(port, "127.0.0.1", () =>
      resolve({
        address: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
        stop() {
          server.closeAllConnections();
          server.close();
        },
      }),
    );
  });
}
