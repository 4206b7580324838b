/** Test support: renders lists into the page and destroys them after each test. */
import { afterEach } from "vitest";
import type { ListBase } from "./ListBase";

export const shown: ListBase[] = [];

export function show<L extends ListBase>(list: L): L {
  shown.push(list);
  list.placeholder = document.body.appendChild(document.createElement("i"));
  list.render();
  return list;
}

afterEach(() => {
  for (const list of shown.splice(0)) list.destroy();
});
