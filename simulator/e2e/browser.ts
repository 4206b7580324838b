/** What end-to-end tests stand on: the simulator's server and a Chromium that opens its pages. */
import { type BrowserContextOptions, chromium, type Frame, type Page } from "playwright-core";
import { findChromium } from "../../scripts/chromium";
import type { Phone } from "../phone/Phone";
import type { Settings } from "../phone/settings";
import { serve } from "../server";

export interface OpenOptions extends BrowserContextOptions {
  /** A script that runs in the loader page before its own, when the phone app's bridges are there. */
  before?: string;
}

/** A phone of the simulator with the loader page in its web view. */
export interface OpenPhone {
  page: Page;
  /** The loader page. */
  web: Frame;
  /** Runs in the simulator's page, where the stand-in phone is. */
  evaluate<A, R>(work: (phone: Phone, argument: A) => R, argument?: A): Promise<R>;
  /** The names of the calls between page and phone so far, or the arguments of the calls of one name. */
  calls(): Promise<string[]>;
  calls(name: string): Promise<string[][]>;
}

export interface Simulator {
  /** Opens a page of the simulator; errors in the page and files that it misses end up in `errors`. */
  open(path: string, options?: OpenOptions): Promise<Page>;
  /** Opens the simulator and waits until the loader page has loaded. */
  openPhone(settings?: Partial<Settings>, options?: OpenOptions): Promise<OpenPhone>;
  errors: string[];
  close(): Promise<void>;
}

/** Every phone and tablet has room in it at its full size. */
const ROOMY = { width: 1920, height: 1440 };
/** Milliseconds that a page may take for anything. A limit ends what hangs, not what waits for a busy processor. */
export const PATIENCE = 60_000;

export async function startSimulator(): Promise<Simulator> {
  // A run of all tests has one server for them.
  const own = process.env.SIMULATOR ? undefined : await serve();
  const address = own?.address ?? process.env.SIMULATOR;
  const browser = await chromium.launch({ executablePath: findChromium() });
  const errors: string[] = [];

  async function open(path: string, { before, ...options }: OpenOptions = {}): Promise<Page> {
    const page = await (await browser.newContext(options)).newPage();
    page.setDefaultTimeout(PATIENCE);
    page.on("pageerror", (error) => errors.push(String(error)));
    page.on("response", (response) => {
      if (response.status() >= 400) errors.push(`${response.status()} ${response.url()}`);
    });
    if (before) {
      await page.route("**/html/loader.html*", async (route) => {
        const response = await route.fetch();
        const body = (await response.text()).replace("</head>", `<script>${before}</script></head>`);
        await route.fulfill({ response, body });
      });
    }
    await page.goto(address + path);
    return page;
  }

  return {
    errors,
    open,
    async openPhone(settings, options) {
      const address = `/?${new URLSearchParams({ version: "current", ...settings })}`;
      const page = await open(address, { viewport: ROOMY, ...options });
      return {
        page,
        web: page.frame("webView")!,
        evaluate: (work, argument) =>
          page.evaluate(`(${work})(phone, ${JSON.stringify(argument)})`) as ReturnType<typeof page.evaluate<any>>,
        async calls(name?: string): Promise<any> {
          const calls: Phone["calls"] = await page.evaluate("phone.calls");
          return name
            ? calls.filter((call) => call.name === name).map(({ args }) => args)
            : calls.map((call) => call.name);
        },
      };
    },
    async close() {
      await browser.close();
      own?.stop();
    },
  };
}
