/**
 * Grids of shapes that nobody has thought of. A person sees each value in the row of its own name and under its own title,
 * and can bring the last row and the last column into view.
 */
import { expect, test } from "vitest";
import { type AnyGrid, anyGrid, openingOf } from "../samples/anyGrid";
import type { OpenPhone } from "./browser";
import { simulator } from "./onePhone";
import { compare, lookAt, sheetOf } from "./sheet";

/** So many of them, from that number on. */
const COUNT = Number(process.env["GRIDS"] ?? 10);
const FIRST = Number(process.env["FIRST"] ?? 1);

const LOCKED_ROWS = 1;
const partsOf = ({ table, shape }: AnyGrid) => ({
  forms: table.attributes.filter(({ id }) => shape.rows.includes(id)).flatMap(({ forms }) => forms!),
  others: table.attributes.filter(({ id }) => shape.columns?.includes(id)).flatMap(({ forms }) => forms!),
  metrics: table.metrics.filter(({ id }) => shape.metrics.includes(id)),
});

/** Shapes with faults that somebody is mending. Who has mended one takes its line out. */
const known: Record<string, (grid: AnyGrid) => boolean> = {
  "locked row headers hide the values": (grid) =>
    !!(Number(grid.grid?.lhv) & LOCKED_ROWS) &&
    partsOf(grid).forms.length + Number(!!grid.shape.rows.includes("metrics")) > 1,
};

const PLACES = [
  [false, false],
  [false, true],
  [true, true],
  [true, false],
] as const;

/** Opens the grid in the app, looks at its four corners and answers what a person would miss. */
async function findFaults({ web }: OpenPhone, grid: AnyGrid): Promise<string[]> {
  const sheet = sheetOf(grid);
  await web.evaluate(`zorvApp.rootController.jumpTo(${JSON.stringify(openingOf(grid))})`);
  await web.waitForFunction(
    `Object.values(zorvquib.all).some((one) => one.gridData?.k === "${grid.k}" && one.zones?._BR?.tableNode)`,
  );
  const faults = new Set<string>();
  const whole = { rows: new Set<number>(), columns: new Set<number>() };
  for (const place of PLACES) compare(await web.evaluate(lookAt, place), sheet, faults, whole);
  for (const kind of ["rows", "columns"] as const) {
    const last = sheet[kind].length - 1;
    if (!whole[kind].has(last))
      faults.add(`the last of the ${kind} never shows: ${[...sheet[kind][last]!].join(" | ")}`);
  }
  await web.evaluate("zorvApp.goBack()");
  return [...faults];
}

test("every value stands in its row and under its title, whatever the shape of the grid", async () => {
  const drawn = Array.from({ length: COUNT }, (_, at) => anyGrid(FIRST + at));
  const grids = drawn.filter((grid) => !Object.values(known).some((isKnown) => isKnown(grid)));
  const found: Record<string, string[]> = {};
  const devices = ["phone", "tablet"] as const;
  await Promise.all(
    devices.map(async (device, at) => {
      const phone = await simulator.openPhone({ report: "app", device });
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
