/** Serves the built folder and the simulator's pages on this machine only. */
import { createReadStream, existsSync, statSync } from "node:fs";
import { createServer, type Server } from "node:http";
import { extname, join, normalize } from "node:path";

const TYPES: Record<string, string> = {
  ".html": "text/html; charset=utf-8",
  ".js": "text/javascript; charset=utf-8",
  ".css": "text/css; charset=utf-8",
  ".json": "application/json",
  ".png": "image/png",
  ".gif": "image/gif",
  ".svg": "image/svg+xml",
};

function fileFor(path: string): string | undefined {
  const asked = normalize(decodeURIComponent(path === "/" ? "/index.html" : path));
  return ["simulator", "dist"]
    .map((root) => join(root, asked))
    .find((file) => existsSync(file) && statSync(file).isFile());
}

export function serve(port = 0): Promise<Server> {
  const server = createServer((request, response) => {
    let file: string | undefined;
    try {
      file = fileFor(new URL(request.url ?? "/", "http://localhost").pathname);
    } catch {
      // an address that can't be read is one that isn't there
    }
    if (!file) {
      response.writeHead(404).end("Not found");
      return;
    }
    response.writeHead(200, {
      "content-type": TYPES[extname(file)] ?? "application/octet-stream",
      "cache-control": "no-store",
    });
    createReadStream(file).pipe(response);
  });
  return new Promise((resolve, reject) => {
    server.once("error", reject);
    server.listen(port, "127.0.0.1", () => resolve(server));
  });
}
