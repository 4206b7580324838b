/** The simulator's page: sample reports on the left, the phone in the middle, settings and calls on the right. */
import { Bar } from "./phone/Bar";
import { el } from "./phone/el";
import { type Call, Phone } from "./phone/Phone";
import { Screen } from "./phone/Screen";
import { DEFAULTS, type Settings } from "./phone/settings";
import { drawnSample, samples } from "./samples";
import type { Change } from "./server";

const byId = <E extends HTMLElement>(id: string) => document.getElementById(id) as E;
const webView = byId<HTMLIFrameElement>("webView");
/**
 * The address gives settings as texts: `?report=grid&server=twice` becomes the report "grid" and
 * the server "twice". If a name occurs more than once, its last value counts.
 */
const asked: Partial<Settings> = Object.fromEntries(new URLSearchParams(location.search));
const phone = new Phone(
  webView,
  new Screen(byId("layer"), new Bar(byId("bar"))),
  [...samples, ...drawnSample(asked.report)],
  asked,
);
// The loader page finds its host here, and so do the tests.
(window as any).phone = phone;

const fields = [...document.querySelectorAll<HTMLInputElement | HTMLSelectElement>(".settings [name]")];
for (const field of fields) {
  // The change comes back through `showSettings`, which writes to these same fields. Values set by
  // code fire no change event, so this doesn't go round in circles.
  field.onchange = () => phone.change({ [field.name]: field.value });
}

function showSettings(): void {
  for (const field of fields) {
    const value = phone.settings[field.name as keyof Settings];
    // A radio button's value is what it stands for, so it is compared with the setting and not
    // overwritten.
    if (field.type === "radio") (field as HTMLInputElement).checked = field.value === value;
    else field.value = value;
  }
  for (const link of byId("reports").querySelectorAll("a")) {
    link.ariaCurrent = String(link.dataset.id === phone.getReport()?.id);
  }
  byId("pointer").hidden = !!phone.getReport()?.isApp;
  // The password is kept out of the address, and so out of the browser's history. Settings at
  // their defaults are left out as well.
  const { password: _stays, ...shown } = phone.settings;
  const changed = Object.entries(shown).filter(([name, value]) => value !== DEFAULTS[name as keyof Settings]);
  history.replaceState(null, "", `?${new URLSearchParams(changed)}`);
  fitDevice();
}

/** The device is as large as the stage allows, but never larger than it is. */
function fitDevice(): void {
  const stage = byId("stage");
  const { width, height, zoom } = phone.size;
  const frame = 24;
  const bar = 80;
  byId("bar").hidden = phone.isFullScreen;
  // Multiplying by the zoom compares plain pixels. A page of 720 × 1232 at zoom 2, on a wide stage
  // 412 high, has a height of 308 left: 308 × 2 / 1232 gives 0.5, and the phone is shown as 180 ×
  // 308.
  const scale = Math.min(
    1,
    ((stage.clientWidth - frame) * zoom) / width,
    ((stage.clientHeight - frame - bar) * zoom) / height,
  );
  // Whole pixels: in one that the page fills in part, the phone would shine through.
  const shown = (side: number) => Math.round((side / zoom) * scale);
  // The page is laid out at its own size and shrunk by the transform alone. Width and height have
  // separate factors, so that each ends on the same whole number of pixels as the glass.
  Object.assign(webView.style, {
    width: `${width}px`,
    height: `${height}px`,
    transform: `scale(${shown(width) / width}, ${shown(height) / height})`,
  });
  Object.assign(byId("glass").style, { width: `${shown(width)}px`, height: `${shown(height)}px` });
}

function showReports(): void {
  // A map keeps the order in which the kinds first occur, and gathers the samples of a kind even
  // if others lie between them.
  const kinds = new Map<string, Node[]>();
  for (const { id, title, kind = "" } of samples) {
    const link = el("a", { href: `?report=${id}` }, title);
    link.dataset.id = id;
    link.onclick = (event) => {
      event.preventDefault();
      // Section and style were chosen for the report that is left, so they are emptied in the same
      // change.
      phone.change({ report: id, section: "", style: "" });
    };
    kinds.set(kind, [...(kinds.get(kind) ?? []), link]);
  }
  byId("reports").append(...[...kinds].flatMap(([kind, links]) => [el("h2", {}, kind), ...links]));
}

const MOST_CALLS = 500;
/** Characters of the arguments and of the answer that a closed call shows. */
const SUMMARY = 200;
const calls = byId("calls");
/**
 * The phone passes the same object again when a call is repeated or gets its answer. Its row is
 * found here and updated, so no second one is added.
 */
const rows = new WeakMap<Call, HTMLElement>();

function readable(text: string): string {
  try {
    return JSON.stringify(JSON.parse(text), null, 2);
  } catch {
    return text;
  }
}

phone.oncall = (call) => {
  const row = rows.get(call) ?? el("li");
  if (!rows.has(call)) {
    rows.set(call, row);
    calls.prepend(row);
    // New rows go on top, so the one at index 500 is the oldest, and it exists once a 501st row
    // has come in.
    calls.children[MOST_CALLS]?.remove();
  }
  row.classList.toggle("to-page", call.toPage);
  row.classList.toggle("failed", call.failed);
  row.classList.toggle("question", !call.toPage && /^(get|is|has|use)/.test(call.name));
  const summary = el(
    "summary",
    {},
    el("b", {}, call.name),
    call.times > 1 && el("i", {}, `× ${call.times}`),
    call.name === "serverRequest" && el("i", {}, /"taskId":"([^"]*)/.exec(call.args[2] ?? "")?.[1]),
    el("span", {}, call.args.join(", ").slice(0, SUMMARY)),
    call.answer && el("em", {}, call.answer.slice(0, SUMMARY)),
  );
  if (!call.args.length && !call.answer) {
    row.replaceChildren(el("div", {}, ...summary.childNodes));
    return;
  }
  const more = el("pre");
  // The full text is made when the row is toggled, which spares formatting long arguments that
  // nobody opens.
  const showMore = () => {
    more.textContent = [...call.args.map(readable), call.answer && `→ ${readable(call.answer)}`].join("\n");
  };
  row.replaceChildren(el("details", { ontoggle: showMore }, summary, more));
};

byId("questions").onchange = () => calls.classList.toggle("no-questions");
byId("clear").onclick = () => calls.replaceChildren();
byId("expire").onclick = () => phone.server.expireSession();
byId("forget").onclick = () => phone.server.forgetOpened();
byId("restart").onclick = () => phone.restart();
byId("back").onclick = () => phone.goBack();
byId("bar").onclick = () => phone.tapBlankSpace();
phone.onchange = showSettings;
addEventListener("resize", fitDevice);

new EventSource("/changes").onmessage = ({ data: change }: { data: Change }) => {
  // A reload keeps the settings that the address holds, while a restart loads just the page in the
  // web view anew.
  if (change === "simulator") location.reload();
  else if (change === "phone") phone.restart();
  else phone.screen.toast("The change can't be built: the terminal says why.", 5000);
};

// The links have to exist before `showSettings` can mark the current one.
showReports();
showSettings();
phone.restart();
