/**
 * Lists that render their items when they come into view, and trees. A finger scrolls them, selects and opens nodes; a
 * mouse also drags.
 */
import { type Section, zorvquib } from "./section";

/**
 * Ends in a semicolon, so that a sample can append declarations of its own, as the one with
 * widgets does with its indent.
 */
const FRAME = "border:0.0625rem solid var(--line);height:10rem;";
/**
 * The ids count from 0 and the names from 1: `products(8)` ends with the id 7 and the name
 * "Product 8".
 */
const products = (count: number) => Array.from({ length: count }, (_, n) => ({ tzlid: n, n: `Product ${n + 1}` }));
/**
 * One array for the samples that bring no items. The sample whose order can be changed has eight
 * items of its own, which keeps the dragging away from this array.
 */
const many = products(100_000);
const shown = (scriptClass: string, more?: object) => ({
  scriptClass: `zorvquib.${scriptClass}`,
  items: many,
  cssText: FRAME,
  ...more,
});

/**
 * Takes the arguments of an `itemFunction`; the index is not needed but holds the place before the
 * parent.
 */
const label = (item: any, _index: number, parent: any) =>
  new zorvquib.Label({ text: item.n, parent, cssText: "line-height:1.5rem" });

/** Regions with their stores, which open by themselves for a finger. */
const folder = (n: string, ...names: string[]) => ({ n, items: names.map((name) => ({ n: name })) });
/**
 * Only the regions have `items`; the stores in them have just a name, by which `itemFunction`
 * tells the two apart.
 */
const regions = [folder("West", "Seattle", "Portland & Salem"), folder("South", "Austin")];
const treeOf = (more?: object) =>
  shown("WidgetTree", {
    items: regions,
    // Called for regions and stores alike. It hides the class's own function of this name, which
    // is why that one is fetched from the prototype below.
    itemFunction(item: any, index: number, list: any) {
      // A store has no items of its own and becomes a plain label; a region goes on to become a
      // node.
      if (!item.items) return label(item, index, list);
      // Called this way, the function has the prototype as its `this` and not the tree, so the
      // tree reaches it only through `list`.
      const node = zorvquib.WidgetTree.prototype.itemFunction(item, index, list);
      // Set before the node is returned, so the tree gets it with its state already in place.
      node.state = 1;
      return node;
    },
    ...more,
  });

export const mapped: Section[] = [
  {
    title: "Lists that render what is in view",
    samples: {
      "100,000 texts": shown("List", { multiSelect: true, selectedIndicesList: [1, 2] }),
      "100,000 widgets": shown("WidgetList", { itemFunction: label, cssText: `${FRAME}text-indent:0.75rem` }),
      "100,000 in a row": shown("ListHoriz", {
        cssText: "border:0.0625rem solid var(--line);height:2rem",
        selectedIndex: 1,
        usesTouches: true,
      }),
      "In pages": shown("List", { items: products(40), usePaging: true, page: 1 }),
      "In an order of one's own": shown("List", {
        items: products(8),
        makeObservable: true,
        multiSelect: true,
        itemDisplayField: "n",
        draggable: true,
        dropZone: true,
        allowDrop: () => true,
      }),
      Tree: treeOf(),
    },
  },
];
