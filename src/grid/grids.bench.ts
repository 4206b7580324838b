/** The grid beside a well-known one for mouse and desktop, on the same rows. */
import "../../css/android/all.css";
import "slickgrid/dist/styles/css/slick.grid.css";
import { SlickGrid } from "slickgrid";
import { bench, describe } from "vitest";
import type { GridData } from "../models/gridData";
import { showGrid } from "./grid.fixture";
import { NativeAndroidInteractiveGridXtab } from "./NativeAndroidInteractiveGridXtab";

const SIZE = { width: 400, height: 600 };
const ROW = 53;
const COLUMN = 80;

/** Rows of numbers, the first column as headers. */
function makeData(rows: number, columns: number): GridData {
  const metrics = Array.from({ length: columns - 1 }, (_, mix) => mix);
  const group = (more: object) => ({ tg: true, cl: 1, cc: 0, ...more });
  const groups = [group({ attForms: [{ idx: 0 }] }), ...metrics.map((mix) => group({ mix0: mix }))];
  return {
    k: "G1",
    visName: "InteractiveGridAjaxVisualizationStyle",
    lhv: 2,
    css: [{ n: "st" }],
    gts: {
      show: true,
      cws: [{}],
      row: [
        {
          n: "Row",
          id: "R",
          fid: "F",
          es: Array.from({ length: rows }, (_, row) => ({ id: `h${row}`, n: `Row ${row}` })),
        },
      ],
      col: [{ n: "Metrics", otp: -1, es: metrics.map((mix) => ({ n: `Metric ${mix}`, otp: 4 })) }],
    },
    ghs: {
      rhs: { show: true, items: Array.from({ length: rows }, (_, idx) => ({ items: [{ idx, tui: 0, cni: 0 }] })) },
      chs: { show: true, items: [{ items: metrics.map((mix) => ({ idx: mix, tui: 0, mix, cni: 0 })) }] },
    },
    gvs: {
      show: true,
      items: Array.from({ length: rows }, (_, row) => ({
        items: metrics.map((mix) => ({ v: `${row * mix}`, mix, cni: 0 })),
      })),
    },
    vp: {
      ct: "0",
      cols: { cws: groups.map(() => ({ w: `${COLUMN}`, xc: 1 })), cg: { cgc: groups.length, ...groups } },
    },
  };
}

function openOwn(data: GridData) {
  const grid = showGrid(NativeAndroidInteractiveGridXtab, data, {
    width: `${SIZE.width}px`,
    height: `${SIZE.height}px`,
  });
  grid._TSN = { x: [], y: [] };
  grid.setupTNs();
  grid.setupScrollers();
  grid.domNode!.getBoundingClientRect();
  return grid;
}

/** The same rows as the other grid takes them. */
const recordsOf = ({ gvs }: GridData) =>
  gvs!.items!.map(({ items }, row) => ({
    c0: `Row ${row}`,
    ...Object.fromEntries(items!.map(({ v }, at) => [`c${at + 1}`, v])),
  }));

function openOther(records: any[], columns: number) {
  const box = document.body.appendChild(document.createElement("div"));
  Object.assign(box.style, { width: `${SIZE.width}px`, height: `${SIZE.height}px` });
  const definitions = Array.from({ length: columns }, (_, at) => ({
    id: `c${at}`,
    name: `Metric ${at}`,
    field: `c${at}`,
    width: COLUMN,
  }));
  const grid = new SlickGrid(box, records, definitions, {
    rowHeight: ROW,
    forceSyncScrolling: true,
    enableColumnReorder: false,
  });
  box.getBoundingClientRect();
  return { grid, box };
}

/** Steps of a fling over ten screens. Each begins where the last one ended: rows are new to the page. */
function* fling(rows: number) {
  for (let y = 0; ; y = y > (rows - 150) * ROW ? 0 : y) {
    yield Array.from({ length: 30 }, () => (y += 200));
  }
}

for (const [name, rows, columns] of [
  ["10,000 rows of 10 columns", 10_000, 10],
  ["100,000 rows of 10 columns", 100_000, 10],
  ["1,000 rows of 200 columns", 1000, 200],
] as const) {
  const data = makeData(rows, columns);
  const records = recordsOf(data);
  describe(`${name}, first frame`, () => {
    bench("this grid", () => openOwn(data).destroy());
    bench("slickgrid", () => {
      const { grid, box } = openOther(records, columns);
      grid.destroy();
      box.remove();
    });
  });
  describe(`${name}, a fling`, () => {
    const own = openOwn(data);
    const other = openOther(records, columns);
    const ownFlings = fling(rows);
    const otherFlings = fling(rows);
    bench(
      "this grid",
      () => {
        for (const y of ownFlings.next().value!) {
          for (const scroller of own._scroller!.y) scroller.scrollTo(0, y);
          own.domNode!.getBoundingClientRect();
        }
        own.restVertically();
        while (own.zones!._BR!.renderingRows) own.zones!._BR!.renderStep();
      },
      { warmupTime: 1500, time: 2000 },
    );
    bench(
      "slickgrid",
      () => {
        for (const y of otherFlings.next().value!) {
          other.grid.scrollRowToTop(Math.floor(y / ROW));
          other.box.getBoundingClientRect();
        }
      },
      { warmupTime: 1500, time: 2000 },
    );
  });
}
