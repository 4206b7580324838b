/** What authors build reports of, in folders: the attributes and metrics of the sample tables, filters, and the reports. */

import type { Table } from "../reports/table";
import { obesity, population, unemployment } from "../samples/tables";
import { type ProjectFolder, type ProjectObject, sharedReports } from "./project";

const folder = (did: string, n: string, items: ProjectObject[]): ProjectFolder => ({ did, n, t: 8, st: 2048, items });

const tables: [id: string, name: string, table: Table][] = [
  ["countries", "Countries", population],
  ["jobs", "Unemployment", unemployment],
  ["states", "Health in the United States", obesity],
];

/** The folders of a kind, one for each table. */
const ofTables = (kind: "attributes" | "metrics", t: number, st: number) =>
  tables.map(([id, name, table]) =>
    folder(
      `${kind}-${id}`,
      name,
      table[kind].map((one) => ({ did: one.id, n: one.name, t, st })),
    ),
  );

const countries = [...new Set(population.rows.map((row) => `${row["country"]}`))];

/** What formulas may call, with the server's own ids. */
export const functions = [
  { did: "8107C31DDD9911D3B98100C04F2233EA", n: "Avg", t: 11, st: 2816, pars: [{ n: "Argument" }] },
  { did: "8107C31CDD9911D3B98100C04F2233EA", n: "Count", t: 11, st: 2816, pars: [{ n: "Argument" }] },
  { did: "8107C31FDD9911D3B98100C04F2233EA", n: "Max", t: 11, st: 2816, pars: [{ n: "Argument" }] },
  { did: "8107C31EDD9911D3B98100C04F2233EA", n: "Min", t: 11, st: 2816, pars: [{ n: "Argument" }] },
  { did: "8107C31BDD9911D3B98100C04F2233EA", n: "Sum", t: 11, st: 2816, pars: [{ n: "Argument" }] },
];

/** Made at the first question, since all pages of the simulator carry it. */
let made: ProjectFolder | undefined;
export function allObjects(): ProjectFolder {
  made ??= folder("project", "Sample project", [
    folder("attributes", "Attributes", ofTables("attributes", 12, 3072)),
    // One has the name of a metric, as facts often do.
    folder("facts", "Facts", [{ did: "fact-population", n: "Population", t: 13, st: 3328 }]),
    folder("functions", "Functions", functions),
    folder("metrics", "Metrics", ofTables("metrics", 4, 1024)),
    folder(
      "filters",
      "Filters for one country",
      countries.map((n) => ({ did: `filter-${n}`, n, t: 1, st: 256, desc: `Only what belongs to ${n}` })),
    ),
    sharedReports,
  ]);
  return made;
}

const isFolder = (item: ProjectObject): item is ProjectFolder => "items" in item;

/** The folders from the top one down to that of the id. */
export function pathTo(id: string, from = allObjects()): ProjectFolder[] {
  if (from.did === id) return [from];
  for (const item of from.items) {
    const path = isFolder(item) ? pathTo(id, item) : [];
    if (path.length) return [from, ...path];
  }
  return [];
}

/** Everything below the folder, with the folders that it lies in. */
export function* allBelow(
  folder: ProjectFolder,
  above: ProjectFolder[] = [],
): Generator<[ProjectObject, ProjectFolder[]]> {
  const path = [...above, folder];
  for (const item of folder.items) {
    yield [item, path];
    if (isFolder(item)) yield* allBelow(item, path);
  }
}
