/** Shows the widgets in their states, inside the loader page and with the bundle that is there. */
import { el } from "../phone/el";
import { sections } from ".";
import { type Sample, zorvquib } from "./section";

const STYLE = `
  #gallery { position: absolute; inset: 0; overflow: auto; padding: 0 1rem 1rem; background: var(--surface) }
  #gallery > h2 { margin: 1.5rem 0 0.75rem; font-size: 1.125rem; font-weight: 500 }
  #gallery .samples { display: grid; gap: 1.25rem 1rem }
  #gallery figure { min-width: 0; margin: 0 }
  #gallery figcaption { margin-bottom: 0.375rem; color: var(--text-soft); font-size: 0.75rem }
  #gallery > .zorvquib-Button { position: fixed; z-index: 10001; top: 0.5rem; right: 0.75rem; border: 1px solid var(--line);
    background: var(--surface) }
`;

function show(parent: HTMLElement, { scriptClass, ...props }: Sample): void {
  const Shown = typeof scriptClass === "string" ? zorvquib.walk(scriptClass) : scriptClass;
  if (Shown) new Shown({ ...props, placeholder: parent.appendChild(el("i")) }).render();
  else parent.append("This bundle doesn't have it.");
}

const gallery = el("div", { id: "gallery", className: "quib-theme-light" });
document.body.append(el("style", {}, STYLE), gallery);

show(
  gallery,
  zorvquib.android.ui.Button.newButton("Dark", function (this: any) {
    const isDark = gallery.classList.toggle("quib-theme-dark");
    gallery.classList.toggle("quib-theme-light", !isDark);
    this.set("text", isDark ? "Light" : "Dark");
  }),
);
for (const { title, width = 150, samples } of sections) {
  const list = el("div", { className: "samples" });
  list.style.gridTemplateColumns = `repeat(auto-fill, minmax(${width / 16}rem, 1fr))`;
  gallery.append(el("h2", {}, title), list);
  for (const [caption, sample] of Object.entries(samples)) {
    const figure = el("figure", {}, el("figcaption", {}, caption));
    list.append(figure);
    show(figure, sample);
  }
}
// A field may have taken the focus, and the page with it.
(document.activeElement as HTMLElement | null)?.blur();
gallery.scrollTop = 0;
