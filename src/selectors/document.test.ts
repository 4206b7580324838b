/** The selectors of a document with its model, its data service and the simulated server. */
import { seeded } from "../core/random.fixture";
import "../../css/android/all.css";
import { beforeEach, expect, test, vi } from "vitest";
import { connectServer, type ServerApp } from "../../simulator/serverApp.fixture";
import { ModelFactory } from "../app/factories/ModelFactory";
import { DocumentView } from "../app/views/DocumentView";
import { SELECTOR_STYLES as STYLE } from "../models/document";
import { ResultSetDocumentModel } from "../models/ResultSetDocumentModel";
import "../models/reports/DocDataServiceXt";
import { MobileDocBuilder } from "../documents/MobileDocBuilder";
import "../documents/panels/mobilePanels";
import "../widgets/Tooltip";
import { styleOf } from "./choice";
import type { DocSelector } from "./DocSelector";
import "./DocSelectorViewFactory";

let app: ServerApp;
const settle = () => vi.advanceTimersByTimeAsync(10_000);

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal("zorvConfig", { onMobileDevice: true });
  vi.stubGlobal("zorvMobileApp", {
    showProgress() {},
    hideProgress() {},
    getOrientation: () => 1,
    isOnline: () => true,
    getDeviceDPI: () => 160,
  });
  app = connectServer({
    modelFactory: new ModelFactory(),
    isTouchApp: () => true,
    isTablet: () => false,
    isMobile: true,
    getContentDimensions: () => ({ w: 360, h: 1600 }),
    hasOpenDialog: () => false,
  });
});

/** Opens the document of films, which has a selector of each style. */
async function open() {
  const controller: any = { getContentDimensions: () => ({ w: 360, h: 1600 }), getPageByTree() {}, viewTap() {} };
  const model = new ResultSetDocumentModel({ controller });
  model.execute({ did: "films" });
  await settle();
  const view = new DocumentView({ model, controller, height: "1600px", width: "360px" });
  controller.view = view;
  view.builder = new MobileDocBuilder({ parent: view });
  view.buildChildren();
  view.placeholder = document.body.appendChild(document.createElement("div"));
  view.render();
  await settle();
  return { model, selectors: selectorsOf(model) };
}
/** Those on the page: after some failures the layout comes anew. */
const selectorsOf = (model: ResultSetDocumentModel) =>
  Object.keys(model.getCurrentLayoutDef()!.units!)
    .map((key) => model.getUnitInstance(key, 1) as DocSelector)
    .filter((unit) => unit?.selectorControlChange);
const changes = () => app.sent.filter(({ taskId }) => taskId === "quibRWManipulation");

test("a document has a selector of each style, and shows them without a word to the server", async () => {
  const { selectors } = await open();
  const styles = new Set(selectors.map(({ node }) => styleOf(node!.defn!)));
  expect(styles.size).toBe(Object.keys(STYLE).length - 1);
  expect([changes(), app.errors, selectors.every(({ content }) => content.hasRendered)]).toEqual([[], [], true]);
});

/** Chooses as a user would, by the handlers that taps and keys call. */
function chooseBy(random: () => number, { content: control, node }: DocSelector): void {
  const count = control.items?.length ?? 0;
  const index = Math.floor(random() * count);
  const text = ["a", "the", "world"][Math.floor(random() * 3)]!;
  switch (styleOf(node!.defn!)) {
    case STYLE.PULLDOWN:
      if (!node!.defn!.multi) control.choose(index);
      else {
        control.getPopupList().toggleSelect(index);
        control.submitSelections();
      }
      break;
    case STYLE.SCROLLER:
      control.from = index;
      control.to = index + 1 + Math.floor(random() * (count - index));
      control.placed();
      break;
    case STYLE.METRIC_SLIDER:
      control.from = Math.floor((random() * control.span) / 2);
      control.to = control.span - Math.floor((random() * control.span) / 2);
      control.placed();
      break;
    case STYLE.METRIC_QUAL:
      control.pickOperator(Math.floor(random() * 12));
      control.vldTbL.set("value", `${Math.floor(random() * 9e7)}`);
      control.vldTbH.set("value", "90000000");
      control.submit();
      break;
    case STYLE.SEARCH_BOX:
      control.onSuggestionItemSelect(control.candidates.items[Math.floor(random() * 300)]);
      break;
    case STYLE.TEXT_BOX:
      control.set("items", random() < 0.3 ? [] : [{ v: text, n: text }]);
      break;
    case STYLE.ATTR_QUAL:
      control.fromInput.set("value", `1/1/${1950 + Math.floor(random() * 50)}`);
      break;
    default:
      control.doItemSelect(control.items[index]);
  }
}

/** What the user sees as chosen, in a form that can be compared. */
function shownBy({ content: control, node }: DocSelector): unknown {
  const { elms = [] } = node!.data;
  const style = styleOf(node!.defn!);
  if (style === STYLE.METRIC_SLIDER || style === STYLE.METRIC_QUAL) return control.cs.map(({ v }: any) => v);
  if (style === STYLE.ATTR_QUAL) return [control.fromInput.value, control.toInput.value];
  if (style === STYLE.TEXT_BOX || style === STYLE.SEARCH_BOX) return control.items.map(({ v }: any) => v).sort();
  const chosen = elms!.filter((_, index) => control.selectedIndices[index]).map(({ v }) => v);
  return chosen.length === elms!.length ? "all" : chosen;
}

/** For a refresh of the document: all selectors get the data of the answer. */
const takeOverBy =
  (model: ResultSetDocumentModel) =>
  ({ data }: any) => {
    const objects: any[] = data.layouts[0].sections[0].subsections[0].objects;
    for (const selector of selectorsOf(model)) {
      selector.update({ ...selector.node, data: objects.find(({ k }) => k === selector.k) });
    }
  };

test("an answer that was written before a choice doesn't take it back", async () => {
  const { model, selectors } = await open();
  const genres = selectors.find(({ node }) => styleOf(node!.defn!) === STYLE.CHECKBOX)!;
  const tap = (index: number) => genres.content.doItemSelect(genres.content.items[index]);
  tap(1);
  model.getDataService()!.refresh({}, { success: takeOverBy(model) });
  await vi.advanceTimersByTimeAsync(100);
  tap(2);
  await vi.advanceTimersByTimeAsync(100);
  tap(3);
  await settle();
  const [{ elemList }] = JSON.parse(changes().at(-1)!["params"]).actions;
  expect(elemList.split("\u001E")).toHaveLength(genres.node!.data.elms!.length - 4);
});

/** What a server does at times. */
const MOODS = ["failing", "garbled", "empty", "twice"] as const;

test.each([1, 2])(
  "choices, answers and refreshes in any order leave selectors, model and server in agreement (seed %i)",
  async (seed) => {
    const { model } = await open();
    const random = seeded(seed);
    const takeOver = takeOverBy(model);
    for (let step = 0; step < 40; step++) {
      app.server.settings.server = MOODS[Math.floor(random() * 20)] ?? "normal";
      const selectors = selectorsOf(model);
      const selector = selectors[Math.floor(random() * selectors.length)]!;
      if (random() < 0.8) chooseBy(random, selector);
      // What comes was written before the choices that are made meanwhile.
      else model.getDataService()!.refresh({}, { success: takeOver });
      // Answers come in between.
      await vi.advanceTimersByTimeAsync(Math.floor(random() * 300));
    }
    await settle();
    app.server.settings.server = "normal";
    // The next request leads the server back from a choice that got lost.
    model.getDataService()!.refresh({}, {});
    await settle();
    const sent = changes().length;
    const selectors = selectorsOf(model);
    const shown = selectors.map(shownBy);

    // The data that the page holds shows the same, and sends nothing back.
    for (const selector of selectors) selector.update(selector.node);
    expect(selectors.map(shownBy)).toEqual(shown);
    // And so does what the server has.
    model.getDataService()!.refresh({}, { success: takeOver });
    await settle();
    expect(selectorsOf(model).map(shownBy)).toEqual(shown);
    expect(changes().length).toBe(sent);
  },
);
