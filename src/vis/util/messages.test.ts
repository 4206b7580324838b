import { expect, test } from "vitest";
import { ref } from "../../core/registry";
import { page } from "../../host/page";
import "../../widgets/Label";
import { VisEnum } from "../VisEnum";
import { getVisEmptyMsg, getVisEmptyMsgControls, renderWidgetErrorRSD, translateGridError } from "./messages";

const { EMPTY_DATA, NO_DATASET, AE_ERROR } = VisEnum.SERVER_JSON_ERROR_TYPE;
const UNSAFE = "<img id=unsafe> & {@id}";

/** Renders what stands for the error, and answers the element. */
function show(errorType: number, visName?: string): HTMLElement {
  const vis = { error: UNSAFE, errorType, hasError: () => true, model: { data: { visName } } };
  const widget = ref(getVisEmptyMsgControls.call(vis)![0]);
  widget.render();
  return widget.domNode;
}

test("what a visualization shows in place of itself", () => {
  expect(getVisEmptyMsgControls.call({ hasError: () => false })).toBeUndefined();
  const failed = show(AE_ERROR);
  expect(failed.querySelector(".gm-vis-msg-vcenter > .gm-vis-msg-hcenter .gm-warning-icon")).toBeTruthy();
  expect(failed.textContent).toMatch(/Unable to load visualization.*Use a filter/);
  const empty = show(EMPTY_DATA);
  expect(empty.className).toBe("error-msg");
  expect(empty.querySelector(".error-content")!.textContent).toBe(UNSAFE);
  expect(show(NO_DATASET).textContent).toBe(UNSAFE);
});

test("a page that can shows a picture of what is to come", () => {
  page.zorvApp = { supportFeature: (feature: string) => feature === "support-ghost-img" };
  const ghost = show(NO_DATASET, "QXHeatMapVisualizationStyle");
  expect(ghost.querySelector(".ghost-vis-name")!.textContent).toContain("Heat Map");
  expect(ghost.querySelector(".ghost-vis-desc")!.textContent).toContain("attributes");
  expect(show(NO_DATASET, "constructor").textContent).toBe("");
});

test("messages as markup", () => {
  const text = (kind: string, vis?: object) => {
    const node = document.createElement("div");
    node.innerHTML = getVisEmptyMsg.call(vis, kind);
    return node.textContent;
  };
  expect(text("NODATA_OTHERERROR", { errorMsg: UNSAFE })).toBe(UNSAFE);
  expect(text("NODATA_OTHERERROR")).toContain("Filter excludes all data");
  expect(text("")).toContain("Drag objects here.");
});

test.each([
  [undefined, undefined, "Unknown error", AE_ERROR],
  ["It failed", undefined, "It failed", AE_ERROR],
  ["It failed", EMPTY_DATA, "Filter excludes all data", EMPTY_DATA],
  ["It failed", NO_DATASET, "Drag objects here.", NO_DATASET],
])("the error %s of type %s", (message, type, shown, shownType) => {
  const { msg, type: answered } = translateGridError(message, type);
  expect(msg).toContain(shown);
  expect(answered).toBe(shownType);
});

test("an error box takes the place of a widget's contents", () => {
  const node = document.createElement("div");
  node.innerHTML = "<p>old</p>";
  node.onclick = () => {};
  renderWidgetErrorRSD({ domNode: node, width: 120, height: "40px" }, UNSAFE, ["click"]);
  const box = node.firstElementChild as HTMLElement;
  expect([node.onclick, node.children.length, node.textContent]).toEqual([null, 1, UNSAFE]);
  expect([box.style.width, box.style.height]).toEqual(["120px", "40px"]);
  // A widget that is not rendered yet shows it in its parent.
  const parent = { domNode: document.createElement("div") };
  renderWidgetErrorRSD({ parent }, "failed", []);
  expect(parent.domNode.textContent).toBe("failed");
});
