/** What end-to-end tests stand on: the simulator's server and a Chromium that opens its pages. */
import type { AddressInfo } from "node:net";
import { type BrowserContextOptions, chromium, type Page } from "playwright-core";
import { findChromium } from "../scripts/chromium";
import { serve } from "./server";

export interface Simulator {
  /** Opens a page of the simulator; errors in the page end up in `errors`. */
  open(path: string, options?: BrowserContextOptions): Promise<Page>;
  errors: string[];
  close(): Promise<void>;
}

export async function startSimulator(): Promise<Simulator> {
  const server = await serve();
  const browser = await chromium.launch({ executablePath: findChromium() });
  const address = `http://localhost:${(server.address() as AddressInfo).port}`;
  const errors: string[] = [];
  return {
    errors,
    async open(path, options) {
      const page = await (await browser.newContext(options)).newPage();
      page.on("pageerror", (error) => errors.push(String(error)));
      await page.goto(address + path);
      return page;
    },
    async close() {
      await browser.close();
      server.closeAllConnections();
      server.close();
    },
  };
}
