/** What the titles of grids and charts have chosen when they come. */
import { type GridData, titleIndex } from "../gridData";
import { ALL_ELEMENTS, surelyAllowsAll } from "../targets";
import type { Choices } from "./Choices";

/** A grid or a chart has come, with marks on what is chosen. Rows that are still on the server may have some, too. */
export function beginGridChoices(choices: Choices, { gts, ghs, rw }: GridData): void {
  const { bc = 0, tc = 0 } = rw?.row ?? {};
  const axes = [[gts?.row, ghs?.rhs] as const, [gts?.col, ghs?.chs] as const];
  for (const [titles = [], headers] of axes) {
    titles.forEach(({ sc, es }, at) => {
      if (!sc?.ckey || choices.knows(sc.ckey)) return;
      const marked = (headers?.items ?? []).flatMap(({ items = [] }) => items.filter((cell) => cell?.cet));
      const own = marked.filter((cell) => titleIndex(cell) === at).map(({ idx }) => es?.[idx]?.id);
      const chosen = [...new Set(own)].map((v) => ({ v }));
      if (chosen.length) choices.begin(sc.ckey, chosen, sc.tks);
      else if (!marked.length && bc >= tc && surelyAllowsAll(sc)) {
        choices.begin(sc.ckey, [{ v: ALL_ELEMENTS }], sc.tks);
      }
    });
  }
}
