import { expect, it } from "vitest";
import type { GridData, HeaderCell } from "../gridData";
import { completeRows, findTitlePlaces } from "./headerRows";

const FORMS = [{ id: "ID" }, { id: "DESC" }];
/** Cells by their elements; those of a total name the places that the label covers. */
function read(row: object[], items: (number | HeaderCell)[][]) {
  const cells = items.map((own) => ({ items: own.map((one) => (typeof one === "number" ? { idx: one } : one)) }));
  const data = { gts: { row }, ghs: { rhs: { items: cells } } } as GridData;
  const places = findTitlePlaces(data);
  return {
    places: places.map(({ first, cells: count }) => [first, count]),
    rows: completeRows(data, places).map((own) => own.map(({ idx }) => idx)),
  };
}

it("a row that leaves out cells gets those of the row above, but none beside the label of a total", () => {
  const titles = [{ fs: FORMS }, { fs: [FORMS[0]] }];
  const total = { idx: 9, ui: 0, cs: 3, etk: -1 };
  const subtotal = { idx: 7, tui: 1, etk: -1 };
  const { places, rows } = read(titles, [[0, 1, 0], [1], [subtotal], [2, 3, 0], [total]]);
  expect(places).toEqual([
    [0, 2],
    [2, 1],
  ]);
  expect(rows).toEqual([
    [0, 1, 0],
    [0, 1, 1],
    [0, 1, 7],
    [2, 3, 0],
    [9, -1, -1],
  ]);
});

it("a title for each form has one cell, whatever other forms it lists", () => {
  const titles = [
    { fs: FORMS, fid: "ID" },
    { fs: FORMS, fid: "DESC" },
    { fs: FORMS, fid: "DESC" },
  ];
  expect(read(titles, [[0, 0, 0], [1]])).toEqual({
    places: [
      [0, 1],
      [1, 1],
      [2, 1],
    ],
    rows: [
      [0, 0, 0],
      [0, 0, 1],
    ],
  });
});
