/** Test support: renders a list into the page. */
import type { ListBase } from "./ListBase";

export function show<L extends ListBase>(list: L): L {
  list.placeholder = document.body.appendChild(document.createElement("i"));
  list.render();
  return list;
}
