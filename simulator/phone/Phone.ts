import { PLAIN_DENSITY } from "../../src/core/density";
import { densityOf } from "../reports/enlarge";
import { COPY } from "../tasks/session";
import { makeApp } from "./bridges";
import { makeTransport } from "./bridges/transport";
import { giveFinger, giveMouse } from "./finger";
import { mapService } from "./mapService";
import type { DialogAnswer, Screen } from "./Screen";
import { Server } from "./Server";
import { asksForPassword, describe, HIDDEN } from "./secrets";
import { DEFAULTS, NEED_RESTART, type Settings } from "./settings";

/** What the phone app shows: a visualization style and what the page needs to draw it. */
export interface Report {
  id: string;
  /** The heading under which the list shows it. */
  kind?: string;
  title: string;
  style: string;
  /** Made anew for every rendering: the page changes what it is given. The grid's pixels are those of the density. */
  getConfiguration(density?: number): object;
  /** The address of a script that draws in the page by itself. */
  script?: string;
  /** The app itself: the page starts it and shows what the user opens. */
  isApp?: boolean;
  /** The object that the app shows at once. */
  opens?: object;
}

/** A call between the page and the phone app. */
export interface Call {
  name: string;
  /** The arguments as texts, without passwords. */
  args: string[];
  answer: string;
  /** From the phone app to the page. */
  toPage: boolean;
  failed: boolean;
  /** How often it came in a row. */
  times: number;
}

const SIZES = { phone: [360, 616], tablet: [800, 1216] } as const;
/** Pixels of the bar over the web view, which full screen leaves to the page. */
const BAR = 44;
const PROJECT = "5A3D0C7E4B1F42D89E6A7C2B1D0F3E58";
const PROJECT_COPY = "6B4E1D8F5C2A43E9AF7B8D3C2E1A4F69";

/** Only these reach the phone app; an absent value would arrive as the text "undefined". */
const canPass = (value: unknown): boolean =>
  value === null || (Array.isArray(value) ? value.every(canPass) : /^(string|number|boolean)$/.test(typeof value));

/** The stand-in for the phone app: it holds the web view with the loader page and answers the page's calls. */
export class Phone {
  readonly settings: Settings;
  readonly server: Server;
  readonly calls: Call[] = [];
  readonly projectId = PROJECT;
  /** Takes the place of the sample report that the settings name, until they name another one. */
  report?: Report;
  deviceConfiguration = "";
  /** The phone's id of a project → the state text of its last session. */
  readonly sessions = new Map<string, string>();
  hearsBlankSpaceTaps = false;
  isFullScreen = false;
  /** By how much the page wants to be made smaller: it is laid out as much larger. */
  private scale = 1;
  /** Told of every new call and of every change of the last one. */
  oncall?: (call: Call) => void;
  /** Told after settings have changed. */
  onchange?: () => void;
  /** The window of the page in the web view. */
  private page: any;

  constructor(
    readonly webView: HTMLIFrameElement,
    readonly screen: Screen,
    readonly reports: readonly Report[],
    settings: Partial<Settings> = {},
  ) {
    this.settings = { ...DEFAULTS, ...settings };
    this.server = new Server(this.settings);
    this.resetDeviceConfiguration();
    screen.bar.tell = (address, ...args) => this.call(address, ...args);
  }

  get style(): string {
    return this.settings.style || (this.getReport()?.style ?? "");
  }

  /** The web view's size in pixels of the page, and how many of them lie in a plain one. */
  get size(): { width: number; height: number; zoom: number } {
    return { ...this.sizeIn(1 / this.scale), zoom: 1 / this.scale };
  }

  /** The web view's size in dots of the screen. */
  get dots(): { width: number; height: number } {
    return this.sizeIn(this.density);
  }

  /** Dots of the screen in a plain pixel. */
  get density(): number {
    return Number(this.settings.dpi) / PLAIN_DENSITY;
  }

  private sizeIn(zoom: number): { width: number; height: number } {
    const { device, orientation } = this.settings;
    const [short, long] = SIZES[device];
    const [width, height] = orientation === "landscape" ? [long, short] : [short, long];
    return { width: Math.round(width * zoom), height: Math.round((height + (this.isFullScreen ? BAR : 0)) * zoom) };
  }

  /** The app's documents are scrolled by fingers only. */
  get hasMouse(): boolean {
    return this.settings.pointer === "mouse" && !this.getReport()?.isApp;
  }

  getReport(): Report | undefined {
    return this.report ?? this.reports.find(({ id }) => id === this.settings.report) ?? this.reports[0];
  }

  getConfiguration(): string {
    return JSON.stringify(this.getReport()?.getConfiguration(densityOf(this.settings)) ?? null);
  }

  /** Puts the bridges into the page, whose scripts have not run yet. */
  connect(page: Window & typeof globalThis): void {
    this.page = page;
    this.layOut(page);
    Object.defineProperty(page.navigator, "language", { value: this.settings.locale });
    if (this.hasMouse) giveMouse(page);
    else {
      const userAgent = navigator.userAgent.replace(/\([^)]*\)/, "(Linux; Android 4.4.2)");
      Object.defineProperty(page.navigator, "userAgent", { value: userAgent });
      giveFinger(page);
    }
    this.page.zorvMobileApp = this.watch(makeApp(this));
    this.page.zorvMobileTransport = this.watch(makeTransport(this));
    Object.assign(page, { google: mapService });
  }

  /** Lays the page out as a phone's web view does: as wide as the screen, by the scale that the page's viewport asks for. */
  private layOut(page: Window & typeof globalThis): void {
    const { head } = page.document;
    const follow = () => {
      const { content = "" } = head.querySelector<HTMLMetaElement>("meta[name=viewport]") ?? {};
      const isWide = this.settings.viewport === "wide";
      const scale = isWide ? Number(/initial-scale=([\d.]+)/.exec(content)?.[1] ?? 1) : 1;
      if (scale === this.scale) return;
      this.scale = scale;
      this.onchange?.();
    };
    follow();
    new page.MutationObserver(follow).observe(head, { subtree: true, childList: true, attributeFilter: ["content"] });
    // The browser itself does so with a window of its own.
    if (!page.frameElement) return;
    Object.defineProperty(page, "devicePixelRatio", { value: this.density });
    Object.defineProperty(page.screen, "width", { get: () => this.sizeIn(1).width });
    const getScale = () => {
      follow();
      return this.scale;
    };
    Object.defineProperty(page.visualViewport, "scale", { get: getScale });
  }

  /** Where a widget lies, in pixels of what covers the web view. */
  placeOf(widgetId: string): Record<"left" | "top" | "width" | "height", string> | undefined {
    const box: DOMRect | undefined = this.page.zorvquib.all[widgetId]?.domNode?.getBoundingClientRect();
    if (!box) return undefined;
    const px = (size: number) => `${size / this.size.zoom}px`;
    return { left: px(box.left), top: px(box.top), width: px(box.width), height: px(box.height) };
  }

  /** Loads the page anew, as the phone app does for every report that is opened. */
  restart(): void {
    this.server.cancelAll();
    this.hearsBlankSpaceTaps = false;
    this.screen.clear();
    this.screen.bar.clear(this.getReport()?.title ?? "");
    this.screen.bar.room = this.settings.device === "tablet" ? 5 : 3;
    this.setFullScreen(false);
    this.webView.src = "/html/loader.html?phone";
  }

  change(changes: Partial<Settings>): void {
    const was = { ...this.settings };
    Object.assign(this.settings, changes);
    const changed = (name: keyof Settings) => was[name] !== this.settings[name];
    if (changed("report")) this.report = undefined;
    this.onchange?.();
    if (changed("servers")) this.resetDeviceConfiguration();
    if (NEED_RESTART.some(changed)) {
      this.restart();
      return;
    }
    if (changed("orientation")) this.later(() => this.turn());
    if (changed("network"))
      this.call("window.zorvApp?.onConnectivityChanged?.", this.settings.network === "online", false);
  }

  /** A new configuration has come from the company's server, with the same projects. */
  reconfigure(change: (configuration: any) => void): void {
    const configuration = JSON.parse(this.deviceConfiguration);
    change(configuration);
    this.deviceConfiguration = JSON.stringify(configuration);
    this.call("zorvApp.onConnectivityChanged", true, true);
  }

  /** The page hears that the phone was turned, and is asked to draw the report for its new size. */
  private turn(): void {
    this.page.dispatchEvent(new this.page.Event("orientationchange"));
    // The app hears of its window's new size.
    if (!this.getReport()?.isApp) this.render();
  }

  setFullScreen(isOn: boolean): void {
    if (isOn === this.isFullScreen) return;
    this.isFullScreen = isOn;
    this.onchange?.();
  }

  render(): void {
    const { script, isApp, opens } = this.getReport() ?? {};
    if (isApp) this.call("zorvApp.start");
    if (opens) this.call("zorvApp.rootController.jumpTo", opens);
    if (isApp) return;
    if (script) this.addScript(script);
    else if (this.page.loadModelAndRenderWidget) this.call("loadModelAndRenderWidget");
  }

  private addScript(address: string): void {
    const { document } = this.page;
    if (document.querySelector(`script[src="${address}"]`)) return;
    document.head.append(Object.assign(document.createElement("script"), { src: address }));
  }

  /** The phone app closes what it shows itself before the page hears of the key. */
  goBack(): void {
    const { screen } = this;
    if (!screen.cancelDialog() && !screen.bar.closeList()) this.call("window.zorvApp?.goBack?.");
  }

  tapBlankSpace(): void {
    if (this.hearsBlankSpaceTaps) this.call("hideChartTooltip");
  }

  /** Calls a function of the page by its address. The phone app can only run a text in the page, and so it is here. */
  call(address: string, ...args: unknown[]): void {
    this.run(address, args, args);
  }

  /** `shown` takes the place of the arguments on the list of calls. */
  private run(address: string, args: unknown[], shown: unknown[]): void {
    const call = this.note(address.replaceAll("?", "").replace(/^window\.|\.$/g, ""), shown, true);
    try {
      const given = args.map((value) => JSON.stringify(value) ?? "undefined").join();
      call.answer = describe(this.page.eval(`${address}(${given})`));
    } catch (error) {
      call.failed = true;
      call.answer = String(error);
    }
    this.oncall?.(call);
  }

  /** The phone app answers on a thread of its own: never while the page's call still runs. */
  later(work: () => void, milliseconds = 0): void {
    const { page } = this;
    setTimeout(() => {
      if (this.page === page) work();
    }, milliseconds);
  }

  answerDialog: DialogAnswer = (dialog, member, ...args) => {
    const shown = asksForPassword(dialog) ? args.map(() => HIDDEN) : args;
    this.run(`zorvquib.all[${JSON.stringify(dialog.quibId)}]?.${member}?.`, args, shown);
  };

  /** A project and its copy, for which no logins are stored yet. */
  resetDeviceConfiguration(): void {
    const noLogin = () => ({ am: 1, lo: "", ps: "" });
    const newProject = (pid: string, pn: string) => {
      return { pid, pn, sn: "reports", sp: 0, udc: false, pc: noLogin(), es: true };
    };
    const newServer = (nm: string, ...pl: object[]) => {
      return { nm, po: 0, pt: "mobile", ty: 0, rt: 1, udc: false, pl, wsc: noLogin(), pdc: noLogin() };
    };
    const [project, copy] = [newProject(PROJECT, "Sample reports"), newProject(PROJECT_COPY, COPY)];
    const wsl =
      this.settings.servers === "one"
        ? [newServer("reports.example", project, copy)]
        : [newServer("reports.example", project), newServer("copy.example", copy)];
    this.deviceConfiguration = JSON.stringify({
      cty: { wsl, wsdc: noLogin() },
      gnl: { uas: true, es: true, slml: true, ucs: "certificates.example" },
      hsc: 1,
      dt: 4,
    });
  }

  /** The same bridge, with every call on the list. */
  private watch<T extends object>(bridge: T): T {
    const watched: Record<string, unknown> = {};
    const phone = this;
    /** How many arguments a method has got; it always takes as many. */
    const counts = new Map<string, number>();
    for (const [name, member] of Object.entries(bridge)) {
      watched[name] =
        typeof member !== "function"
          ? member
          : function (this: unknown, ...args: unknown[]) {
              const call = phone.note(name, args, false);
              const count = counts.get(name) ?? args.length;
              counts.set(name, count);
              call.failed = this !== watched || args.length !== count || !args.every(canPass);
              if (call.failed) throw new TypeError(`The phone app can't take this call of ${name}.`);
              const answer = member(...args);
              call.answer = describe(answer);
              phone.oncall?.(call);
              return answer;
            };
    }
    return watched as T;
  }

  private note(name: string, args: unknown[], toPage: boolean): Call {
    const texts = args.map(describe);
    const last = this.calls.at(-1);
    if (last?.name === name && last.toPage === toPage && last.args.join() === texts.join()) {
      last.times++;
      return last;
    }
    const call = { name, args: texts, answer: "", toPage, failed: false, times: 1 };
    this.calls.push(call);
    this.oncall?.(call);
    return call;
  }
}
