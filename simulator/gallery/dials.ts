/** Wheels of items, a booklet with a strip of dots for its pages, and columns that depend on one another. */
import { plainSize, type Section, zorvquib } from "./section";

/**
 * Describes wheels, a booklet and a walk of columns, with the names of the months as their common
 * data. The wheels are plain descriptions, while the booklet and the walk fill themselves in
 * onRender, when their children can be reached by alias. In the booklet a change of the chosen dot
 * leads to a turn of the page; in the walk an update runs from one column to the next.
 */
const months = "January February March April May June July August September October November December".split(" ");
/**
 * The position serves as the id, so July becomes tzlid 6 and did "d6".
 */
const items = (names: string[]) => names.map((n, tzlid) => ({ tzlid, did: `d${tzlid}`, n }));
const FRAME = "border:0.0625rem solid var(--line)";

const button = (item: any, _index: number, parent: any) => new zorvquib.Button({ text: item.n, parent });

const page = (name: string) => ({
  scriptClass: "zorvquib.List",
  items: Array.from({ length: 28 }, (_, day) => ({ tzlid: day, n: `${name} ${day + 1}` })),
});

/** The dots turn the pages. */
const booklet = {
  scriptClass: "zorvquib.Box",
  children: [
    { scriptClass: "zorvquib.FishEyeContainer", alias: "dots" },
    { scriptClass: "zorvquib.Booklet", alias: "booklet", cssText: FRAME, height: plainSize(150) },
  ],
  onRender(this: any) {
    const pages = months.map(page);
    this.dots.attachEventListener("selectedIndexChange", this.id, ({ value, valueWas }: any) => {
      // The result replaces the description in the array, so a later visit to the same month
      // passes on what the first one made instead of the bare description.
      pages[value] = zorvquib.ref(pages[value]);
      // The second argument gives the direction: from 3 to 5 it is true, from 5 to 3 false.
      this.booklet.turn(pages[value], value > valueWas);
    });
    // The listener is attached before this, so that choosing dot 11 already brings up the page for
    // December.
    this.dots.setItems(items(months));
    this.dots.setSelectedIndex(11);
  },
};

/** Each column tells how many times it was brought in line. */
const column = (name: string) => ({
  cssText: "width:8rem",
  children: [{ scriptClass: "zorvquib.Label", alias: "count", text: name }],
  updates: 0,
  // An update counts here and then goes on to the columns behind, never to those in front. If the
  // second of four is updated, the second, third and fourth each count one more; the last has no
  // next, which ends the chain.
  updateColumnContainer(this: any) {
    this.updates++;
    this.count.set("text", `${name}, update ${this.updates}`);
    this.next?.updateColumnContainer();
  },
});
const walk = {
  scriptClass: "zorvquib.ui.ColumnWalk",
  height: plainSize(130),
  onRender(this: any) {
    for (const name of ["Attribute", "Form", "Operator", "Value"]) this.addNextColumn(column(name));
    this.set("currentColumn", 0);
  },
};

const BOX = `height:${plainSize(150)}`;
export const dials: Section[] = [
  {
    title: "Dials",
    samples: {
      "A month": { scriptClass: "zorvquib.Dial", items: items(months), selectedIndex: 5, cssText: BOX },
      "Nothing chosen": { scriptClass: "zorvquib.Dial", items: items(months.slice(0, 3)), cssText: BOX },
      "Of widgets": {
        scriptClass: "zorvquib.WidgetDial",
        items: items(months),
        itemFunction: button,
        selectedIndex: 11,
        cssText: BOX,
      },
      "Of 100,000": {
        scriptClass: "zorvquib.Dial",
        items: Array.from({ length: 100_000 }, (_, tzlid) => ({ tzlid, n: `Product ${tzlid + 1}` })),
        selectedIndex: 49_999,
        cssText: BOX,
      },
    },
  },
  {
    title: "Booklet and column walk",
    width: 300,
    samples: { "Pages and their dots": booklet, "Columns that follow one another": walk },
  },
];
