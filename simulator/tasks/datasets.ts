/** A data-import cube of two tables, and how its columns feed its attributes. */
import type { Task } from "./task";

const TEXT = 3;
const DATE = 8;

const form = (fid: string, fnm: string, more?: object) => ({ fid, fnm, bftp: TEXT, obf: true, ...more });
const attribute = (did: string, n: string, forms: ReturnType<typeof form>[]) => ({ did, n, t: 12, fs: forms });
const metric = (did: string, n: string) => ({ did, n, t: 4 });

export const cube = {
  did: "CUBE",
  name: "Stores",
  st: 779,
  idd: true,
  att: [
    attribute("CITY", "City", [form("CITY_ID", "ID", { idf: true }), form("CITY_NAME", "Name")]),
    attribute("PLACE", "Place of the store", [form("PLACE_ID", "ID", { idf: true })]),
    attribute("MANAGER", "Manager", [form("MANAGER_ID", "ID", { idf: true })]),
    attribute("ORDERED", "Order Date", [form("DAY", "ID", { idf: true, bftp: DATE })]),
  ],
  mx: [metric("REVENUE", "Revenue"), metric("COST", "Cost"), metric("PROFIT", "Profit")],
  tables: [
    { did: "SALES", attRefs: [{ did: "CITY" }, { did: "ORDERED" }] },
    { did: "STORES", attRefs: [{ did: "PLACE" }, { did: "MANAGER" }] },
  ],
};

export const datasetTasks: Record<string, Task> = {
  duplicateReportInstance: () => ({ msgid: "COPY" }),
  "qBuilder.GetReportQRNDefinition": () => ({
    datap: cube.tables.map(({ did: tbid, attRefs }) => {
      const held = cube.att.filter(({ did }) => attRefs.some((reference) => reference.did === did));
      const amps = held.map(({ did: atid, fs }) => ({
        aimp: { atid },
        afmps: fs.map(({ fid: fmid }) => ({ fmid, geo: 0, col: { oi: { did: `${tbid}_${fmid}` } } })),
      }));
      return { tbid, maps: { amps } };
    }),
  }),
};
