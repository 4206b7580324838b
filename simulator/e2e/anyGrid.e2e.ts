/**
 * Grids of shapes that nobody has thought of. A person sees each value in the row of its own name and under its own title,
 * and can bring the last row and the last column into view.
 */
import { expect, test } from "vitest";
import { type AnyGrid, anyGrid, LINES, openingOf } from "../samples/anyGrid";
import { type OpenPhone, PATIENCE } from "./browser";
import { simulator } from "./onePhone";
import { compare, lookAt, sheetOf } from "./sheet";

/** So many of them, from that number on. Those that are always tried have nearly everything that can be drawn. */
const { GRIDS, FIRST = GRIDS ? 1 : 401 } = process.env;
const COUNT = Number(GRIDS ?? 8);

/** Shares of the ways across and down: the corners, and the middle, where a page of rows ends within its group. */
const PLACES = [
  [0, 0],
  [0, 0.5],
  [0, 1],
  [1, 1],
  [1, 0],
] as const;
/** Rows that are fetched come in their time. */
const MOST_LOOKS = 20;

/** Opens the grid in the app, looks at it here and there and answers what a person would miss. */
async function findFaults({ web }: OpenPhone, grid: AnyGrid): Promise<string[]> {
  const sheet = sheetOf(grid);
  await web.evaluate(`zorvApp.rootController.jumpTo(${JSON.stringify(openingOf(grid))})`);
  await web.waitForFunction(
    `Object.values(zorvquib.all).some((one) => one.gridData?.k === "${grid.k}" && one.zones?._BR?.tableNode)`,
  );
  const faults = new Set<string>();
  const whole = { rows: new Set<number>(), columns: new Set<number>() };
  const hidden = new Set<string>(grid.document ? LINES : []);
  const look = async (x: number, y: number) => {
    const { cells, beside } = await web.evaluate(lookAt, [x, y, ...LINES] as const);
    compare(cells, sheet, faults, whole);
    for (const line of beside) hidden.delete(line);
  };
  for (const [x, y] of PLACES) await look(x, y);
  const hasText = (texts: Set<string>) => [...texts].some((text) => text);
  const last = { rows: sheet.rows.findLastIndex(hasText), columns: sheet.columns.findLastIndex(hasText) };
  for (let looks = 0; !whole.rows.has(last.rows) && looks < MOST_LOOKS; looks++) {
    // It may have nothing to show but somewhere on the way across.
    await look((looks % 5) / 4, 1);
  }
  for (const kind of ["rows", "columns"] as const) {
    if (whole[kind].has(last[kind])) continue;
    faults.add(`the last of the ${kind} never shows: ${[...sheet[kind][last[kind]]!].join(" | ")}`);
  }
  for (const line of hidden) faults.add(`the line "${line}" of the document never shows`);
  await web.evaluate("zorvApp.goBack()");
  return [...faults];
}

const patience = { timeout: PATIENCE * (1 + COUNT) };

test("every value stands in its row and under its title, whatever the shape of the grid", patience, async () => {
  const grids = Array.from({ length: COUNT }, (_, at) => anyGrid(Number(FIRST) + at));
  const found: Record<string, string[]> = {};
  const devices = ["phone", "tablet"] as const;
  await Promise.all(
    devices.map(async (device, at) => {
      // A small window is painted sooner: both devices are shown smaller in it.
      const phone = await simulator.openPhone({ report: "app", device }, { viewport: { width: 1000, height: 700 } });
      await phone.web.waitForFunction("!!window.zorvApp?.rootController?.nextController");
      for (const grid of grids.filter((_, index) => index % devices.length === at)) {
        const faults = await findFaults(phone, grid);
        // To be seen in the simulator at this address.
        if (faults.length) found[`?report=${grid.k}&device=${device}`] = faults;
      }
      await phone.page.close();
    }),
  );
  expect(found).toEqual({});
});
