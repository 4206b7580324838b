/** The editor that links attributes of different datasets; the button shows what it sends. */
import { type Section, zorvquib } from "./section";

/**
 * The region attribute and the attributes of all three datasets share this one array of forms.
 */
const forms = [
  { fid: "id", fnm: "ID", obf: true, idf: true },
  { fid: "desc", fnm: "Description", obf: true },
  { fid: "local", fnm: "Name in its own language", obf: true },
];
/**
 * Makes an attribute whose `did` serves as its key in links, so `attribute("area", "Area")` can
 * stand in two datasets under the same key.
 */
const attribute = (did: string, n: string) => ({ did, n, fs: forms });
const region = attribute("region", "Region");
const datasets = {
  sales: { did: "sales", name: "Sales", att: [region, attribute("day", "Day")] },
  stock: { did: "stock", name: "Stock", att: [attribute("area", "Area"), attribute("category", "Category")] },
  staff: { did: "staff", name: "Staff", att: [attribute("place", "Place of work"), attribute("area", "Area")] },
};

function open(this: any): void {
  // An arrow function, so `this` stays the button that was clicked, although the command calls it
  // as a member of another object.
  const submit = (changes: any[]) => {
    // A removed link gets a minus and any other a plus: `{ tgtAttrId: "area" }` and `{ tgtAttrId:
    // "place", unlink: true }` read "+ area, − place".
    this.set("text", changes.map(({ unlink, tgtAttrId }) => `${unlink ? "−" : "+"} ${tgtAttrId}`).join(", "));
  };
  // Runs a command at once, with an object as its `this` that has nothing but `submit`; what the
  // command submits thus ends up in the button's text.
  const cmdMgr = { execute: (command: any) => command.execute.call({ submit }) };
  const docModel = { mid: "", datasets, als: { links: { "region id": ["area id"] } }, controller: { cmdMgr } };
  zorvquib.qx.ui.editors.AttributeLinkEditor.open({ attribute: region, docModel, datasetId: "sales" });
}

export const links: Section[] = [
  {
    title: "Links between attributes",
    samples: {
      "Of one that is linked": {
        scriptClass: "zorvquib.Button",
        cssClass: "zorvquib-WebButton links-sample",
        text: "Link…",
        onclick: open,
      },
    },
  },
];
