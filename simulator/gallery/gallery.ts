/** Shows the widgets in their states, inside the loader page and with the bundle that is there. */
import { el } from "../phone/el";
import type { Phone } from "../phone/Phone";
import { sections } from ".";
import { type Sample, zorvquib } from "./section";

const STYLE = `
  #gallery { position: absolute; inset: 0; display: flex; flex-direction: column; background: var(--surface) }
  #gallery header { display: flex; flex: none; align-items: center; justify-content: space-between; padding: 0 0.25rem 0 1rem; border-bottom: 0.0625rem solid var(--line); background: var(--surface-soft) }
  #gallery header select { min-width: 0; height: 2rem; border: 0; background-color: transparent }
  #gallery header option { background: var(--surface) }
  #gallery main { position: relative; flex: 1; min-height: 0; overflow: auto }
  #gallery section { padding: 0 1rem }
  #gallery h2 { margin: 1.5rem 0 0.75rem; font-size: 1.125rem; font-weight: 500 }
  #gallery .samples { display: grid; gap: 1.25rem 1rem }
  #gallery figure { min-width: 0; margin: 0 }
  #gallery figcaption { margin-bottom: 0.375rem; color: var(--text-soft); font-size: 0.75rem }
`;

function show(parent: HTMLElement, { scriptClass, ...props }: Sample): void {
  const Shown = typeof scriptClass === "string" ? zorvquib.walk(scriptClass) : scriptClass;
  if (Shown) new Shown({ ...props, placeholder: parent.appendChild(el("i")) }).render();
  else parent.append("This bundle doesn't have it.");
}

const { phone } = parent as unknown as { phone: Phone };
const { section } = phone.settings;
const shown = sections.filter(({ title }) => !section || title === section);
if (!shown.length) throw new Error(`"All widgets" has no section "${section}".`);

const titles = el(
  "select",
  { ariaLabel: "Section", onchange: () => phone.change({ section: titles.value }) },
  el("option", { value: "" }, "All widgets"),
  ...sections.map(({ title }) => el("option", {}, title)),
);
titles.value = section;
const bar = el("header", {}, titles);
const page = el("main");
/** Where the page was when the last finger came down. */
let top = 0;
// It scrolls under a finger, but for one on a widget that takes swipes.
const onTouchStart = ({ target }: Event) => {
  top = page.scrollTop;
  let at = zorvquib.dom.findWidget(target);
  while (at && !at.touchSwipeBegin && !at.touchSwipeMove) at = at.parent ?? at.owner;
  page.classList.toggle("zorvquib-scrollNode", !at);
};
// Buttons for a mouse would take the end of a swipe for a click.
const onTouchEnd = (event: Event) => {
  if (page.scrollTop !== top) event.stopPropagation();
};
page.addEventListener("touchstart", onTouchStart, { capture: true, passive: true });
page.addEventListener("touchend", onTouchEnd, true);
const gallery = el("div", { id: "gallery" }, bar, page);
document.body.append(el("style", {}, STYLE), gallery);

show(
  bar,
  zorvquib.android.ui.Button.newButton("Dark", function (this: any) {
    // What opens lies on the body.
    const isDark = document.body.classList.toggle("quib-theme-dark");
    this.set("text", isDark ? "Light" : "Dark");
  }),
);
for (const { title, width = 150, samples } of shown) {
  const list = el("div", { className: "samples" });
  list.style.gridTemplateColumns = `repeat(auto-fill, minmax(${width / 16}rem, 1fr))`;
  page.append(el("section", {}, el("h2", {}, title), list));
  for (const [caption, sample] of Object.entries(samples)) {
    const figure = el("figure", {}, el("figcaption", {}, caption));
    list.append(figure);
    show(figure, sample);
  }
}
// A field may have taken the focus, and the page with it.
(document.activeElement as HTMLElement | null)?.blur();
page.scrollTop = 0;
