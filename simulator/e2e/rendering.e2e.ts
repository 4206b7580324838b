import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test } from "vitest";
import { type OpenPhone, type Simulator, startSimulator } from "./browser";

let simulator: Simulator;
beforeAll(async () => {
  simulator = await startSimulator();
});
// splice empties the list as it reads it, so errors of one test don't fail the next. A test that
// causes errors on purpose has to take them out itself.
afterEach(() => expect(simulator.errors.splice(0)).toEqual([]));
afterAll(() => simulator.close());

/** Puts small classes in place of the widgets and models, and keeps count of what lives. */
const classes = `(() => {
  const { declare, Obj, Widget, nativeandroid, android } = zorvquib;
  const define = (at, name, Base, members, mixins) => {
    at[name] = declare(Base, mixins, { scriptClass: "zorvquib." + name, ...members });
  };
  const widget = {
    markupString: '<div id="{@id}" class="drawn">{@en@text}</div>',
    update(data) {
      if (this.fails) throw new Error("The data is spoilt");
      this.text = this.scriptClass.split(".").pop() + " " + (data ?? this.node).data.k;
    },
    render() {
      zorvMobileTransport.beforeRenderStart();
      this._super();
      this.domNode.style.width = this.width;
      zorvMobileTransport.onRenderComplete();
    },
    hideChartTooltip() {
      this.domNode.textContent = "no tooltip";
    },
  };
  for (const { c, dc } of Object.values(VIS_LIST)) {
    for (const name of [c, dc]) if (name) define(zorvquib, "Native" + name, Widget, widget);
  }
  for (const name of ["DocModel", "DocXtabModel", "DocVisModel"]) define(nativeandroid, name, Obj, {});
  for (const name of ["_CanSupportTransaction", "_IsAndroidEditableXtab"]) {
    zorvquib[name] = { _mixinName: "zorvquib." + name, [name]: true };
  }
  zorvApp.controllerFactory = { newDocumentController: (config) => new Obj(config) };
})()`;

/** What the page holds after a rendering. */
const look = `(() => ({
  shown: [...document.querySelectorAll(".drawn")].map((node) => node.textContent),
  error: errorMessage.textContent,
  alive: Object.keys(zorvquib.all).length,
  elements: document.body.childElementCount,
  styles: document.querySelectorAll("head style").length,
}))()`;

/**
 * Two equal looks mean that nothing was left over: alive counts the objects still registered in
 * the page, elements the direct children of the body, and styles the style elements in the head.
 */
interface Look {
  shown: string[];
  error: string;
  alive: number;
  elements: number;
  styles: number;
}

const HEAT_MAP = "HeatMapVisualizationStyle";
const TIME_SERIES = "TimeSeriesAjaxVisualizationStyle";
const GRID = "InteractiveGridAjaxVisualizationStyle";

let phone: OpenPhone;
async function openPhone(style: string, hasClasses?: boolean): Promise<void> {
  phone = await simulator.openPhone({ style });
  // The page renders by itself when it comes up. The classes are exchanged only after that has
  // begun, so the first rendering is looked up here among the calls.
  await expect.poll(() => phone.calls()).toContain("loadModelAndRenderWidget");
  if (!hasClasses) await phone.web.evaluate(classes);
}

/** Has the phone render a configuration. Answers the error that the page throws back at it. */
function render(model: object, more: object = {}): Promise<string> {
  const base = { defn: { t: 115 }, docDef: { layouts: [] }, isReport: false, controller: { view: { model: {} } } };
  const configuration = { ...base, model: { k: "W1", ...model }, ...more };
  return phone.evaluate((phone, configuration) => {
    phone.report = { id: "", title: "", style: "", getConfiguration: () => configuration };
    phone.render();
    // The rendering is the last call that went to the page; if it failed, its answer is the error.
    const call = phone.calls.findLast(({ toPage }) => toPage)!;
    return call.failed ? call.answer : "";
  }, configuration);
}
const see = () => phone.web.evaluate(look) as Promise<Look>;

describe("a visualization", () => {
  beforeEach(() => openPhone(HEAT_MAP));

  test("is rendered again and again in an otherwise unchanged page", async () => {
    await render({ visName: HEAT_MAP }, { layoutStyles: ".drawn { color: rgb(1, 2, 3); }" });
    const first = await see();
    expect(first).toMatchObject({ shown: ["NativeVisHeatMap W1"], error: "" });
    const bracket = (await phone.calls()).filter((name) => /Render/.test(name)).slice(-3);
    expect(bracket).toEqual(["loadModelAndRenderWidget", "beforeRenderStart", "onRenderComplete"]);
    // Data may bring rules too, in place of the layout's.
    const ways = [{ xtabStyles: ".drawn { color: rgb(4, 5, 6); }" }, {}, { eg: "No data" }];
    for (const more of ways) expect(await render({ visName: HEAT_MAP, ...more })).toBe("");
    expect(await see()).toEqual(first);
    // The two later renderings brought no rules, so those of the first way still hold.
    expect(await phone.web.evaluate("getComputedStyle(widget.domNode).color")).toBe("rgb(4, 5, 6)");
  });

  test("fills the page, whatever place its document gives it", async () => {
    // The place given here must lose against the phone's size: 300px by 200px becomes the size of
    // the screen, and left becomes 0.
    const fmts = { width: "300px", height: "200px", left: "12px" };
    await render({ visName: HEAT_MAP }, { defn: { fmts } });
    const { width, height } = await phone.evaluate(({ size }) => size);
    const size = { width: `${width}px`, height: `${height}px` };
    expect(await phone.web.evaluate("({ width: widget.width, height: widget.height })")).toEqual(size);
    expect(await phone.web.evaluate("widget.node.defn.fmts")).toEqual({ ...size, left: 0 });
    // The document's definition is the docDef of the configuration, not the defn of the widget.
    expect(await phone.web.evaluate("widget.xtabModel.docModel.defn")).toEqual({ layouts: [] });
  });

  test("that is only an error shows its text, until something else is rendered", async () => {
    await render({ visName: HEAT_MAP });
    const first = await see();
    await render({ eg: "<b>No data</b> returned" });
    // The tags are still in the text, so the message was put in as plain text; as markup it would
    // read "No data returned". One element fewer shows that the old widget has left the body.
    expect(await see()).toMatchObject({ shown: [], error: "<b>No data</b> returned", elements: first.elements - 1 });
    await render({ visName: HEAT_MAP });
    expect(await see()).toEqual(first);
  });

  test("that fails tells the phone why and leaves nothing behind", async () => {
    await render({ visName: HEAT_MAP });
    const first = await see();
    // fails lies beside the model, at the top of the configuration, and reaches the widget as a
    // member of its own, where update finds it and throws.
    expect(await render({ visName: HEAT_MAP }, { fails: true })).toContain("The data is spoilt");
    expect(await see()).toMatchObject({ shown: [], error: "This report can't be shown: its data can't be read." });
    for (const member of ["isReport", "defn"]) {
      // An undefined member replaces the one of the base, as if the phone hadn't sent it.
      expect(await render({ visName: HEAT_MAP }, { [member]: undefined })).toContain("a part of its data is missing");
    }
    // "constructor" is a name that every plain object inherits, so a bare lookup in the table of
    // styles would find something. An unknown style is only shown on the page; the phone gets no
    // error.
    for (const visName of ["", "NoSuchStyle", "constructor"]) {
      expect(await render({ visName })).toBe("");
      expect(await see()).toMatchObject({ shown: [], error: expect.stringContaining("doesn't know its style") });
    }
    // The style is known here but its class is missing. This time the phone gets the error too,
    // and the text names the class.
    await phone.web.evaluate("zorvquib.NativeVisMicroChart = undefined");
    const failure = await render({ visName: "MicroChartsVisualizationStyle" });
    expect(failure).toContain((await see()).error);
    expect((await see()).error).toContain("NativeVisMicroChart");
    // After all these failures a good configuration must draw just as before, with nothing piled
    // up.
    await render({ visName: HEAT_MAP });
    expect(await see()).toEqual(first);
  });

  test.each(["", "<html>502</html>", "null", "{}"])("whose data the phone answers as %j is refused", async (answer) => {
    await render({ visName: HEAT_MAP });
    // Remembered so that the check below can tell that refused data isn't reported to the phone as
    // loaded.
    const { length } = await phone.calls("loadModelComplete");
    // This function runs inside the page. It lends the phone's interface another answer for one
    // call, and finally puts the old one back even after an error, as the next rendering needs it.
    const load = (text: string) => {
      const page = window as any;
      const { getWidgetConfiguration } = page.zorvMobileApp;
      page.zorvMobileApp.getWidgetConfiguration = () => text;
      try {
        page.loadModelAndRenderWidget();
      } catch (error) {
        return (error as Error).message;
      } finally {
        page.zorvMobileApp.getWidgetConfiguration = getWidgetConfiguration;
      }
      return "";
    };
    const error = "This report can't be shown: its data can't be read.";
    expect(await phone.web.evaluate(load, answer)).toBe(error);
    expect(await see()).toMatchObject({ shown: [], error });
    expect(await phone.calls("loadModelComplete")).toHaveLength(length);
    await render({ visName: HEAT_MAP });
    expect(await see()).toMatchObject({ shown: ["NativeVisHeatMap W1"], error: "" });
  });

  test("is rendered once for one configuration; the host's other entry points", async () => {
    await render({ visName: HEAT_MAP });
    // Changes the drawn text, which marks this widget: if the usual text comes back, it has been
    // drawn anew.
    await phone.web.evaluate("hideChartTooltip()");
    expect(await see()).toMatchObject({ shown: ["no tooltip"] });
    await phone.web.evaluate("loadModel(); renderWidget()");
    expect(await see()).toMatchObject({ shown: ["NativeVisHeatMap W1"] });
    // No model was loaded since the last rendering, so renderWidget draws nothing, and
    // hideChartTooltip has to cope with there being no widget.
    await phone.web.evaluate("renderWidget(); hideChartTooltip()");
    expect(await see()).toMatchObject({ shown: [] });
  });

  test("of a report has another class where its style says so", async () => {
    // The flag may come as text. "false" has to count as false, though a text that isn't empty is
    // true in a condition.
    for (const isReport of [true, "true", false, "false"]) {
      await render({ visName: TIME_SERIES }, { isReport });
      const name = String(isReport) === "true" ? "NativeAndroidVisTimeSeries" : "NativeDocVisTimeSeries";
      expect((await see()).shown).toEqual([`${name} W1`]);
    }
  });
});

test("a report whose document can't be read is refused", async () => {
  // The page keeps its own classes here, since reading the document is what is tested.
  await openPhone(HEAT_MAP, true);
  // A text instead of an object, layouts that aren't a list, and a list with nothing in its entry.
  for (const docDef of ["spoilt", { layouts: {} }, { layouts: [null] }]) {
    const error = "This report can't be shown: its document can't be read.";
    expect(await render({ visName: HEAT_MAP }, { docDef })).toContain(error);
    expect((await see()).error).toBe(error);
  }
});

test("a grid gets its controller, models and data; an editable one its class once", async () => {
  await openPhone(GRID);
  await render({ visName: GRID }, { isReport: true });
  const first = await see();
  expect(first.shown).toEqual(["NativeAndroidInteractiveGridXtab W1"]);
  // The first three show that controller, document model and widget point at one another; the last
  // two that the definition and the data have arrived.
  const links = `(({ controller, model, gridData, k }) =>
    [controller.view === widget, controller.model === model.docModel, model.xtab === widget, gridData.defn.t, k])(widget)`;
  expect(await phone.web.evaluate(links)).toEqual([true, true, true, 115, "W1"]);
  const editable = `[!!widget._CanSupportTransaction && !!widget._IsAndroidEditableXtab, widget.constructor === last]`;
  // The name must exist in the page before the first comparison, or reading it would throw.
  await phone.web.evaluate("last = undefined");
  const results: unknown[] = [];
  // The first editable grid gets a class unlike last, which is still undefined. The second has the
  // same class as the first, so it wasn't made again. With "115" as text the grid isn't editable
  // at all.
  for (const t of [115, 115, "115"]) {
    await render({ visName: GRID }, { defn: { t, txi: {} } });
    results.push(await phone.web.evaluate(editable));
    await phone.web.evaluate("last = widget.constructor");
  }
  expect(results).toEqual([
    [true, false],
    [true, true],
    [false, false],
  ]);
  // Three more grids later as much is alive as after the first, so each one took its forerunner
  // away.
  expect(await see()).toMatchObject({ alive: first.alive, elements: first.elements });
});

test("an error reaches the user once, however many layers report it", async () => {
  await openPhone("AndroidImageMapStyle");
  // One error object goes three ways, through both handlers and as an uncaught throw, and may show
  // only once. The other error comes 10 ms later, and alert is replaced to collect what would be
  // shown.
  await phone.web.evaluate(`
    shown = [];
    alert = (text) => shown.push(text);
    const error = Object.assign(new Error("Lost"), { useToast: true });
    zorvApp.handleError(error);
    zorvApp.onerror(error);
    setTimeout(() => { throw error; });
    setTimeout(() => { throw new Error("Nobody caught this"); }, 10);`);
  await expect.poll(() => phone.web.evaluate("shown")).toEqual([expect.stringContaining("Nobody caught this")]);
  // useToast sends the first error to the phone's toast, so it is missing from the texts of alert.
  expect(await phone.calls("toast")).toEqual([["Error: Lost", "3000"]]);
  // Both thrown errors are uncaught and land in the simulator's list too; they are taken out here,
  // or the check after the test would fail.
  expect(simulator.errors.splice(0)).toHaveLength(2);
});

test("the phone's own dialogs and its scanner answer the page", async () => {
  await openPhone(GRID);
  const press = (name: string) => phone.page.getByRole("button", { name, exact: true }).click();
  // Called before counting, so that whatever it leaves alive is in both counts.
  await phone.web.evaluate("zorvApp.getConfiguration()");
  const { alive } = await see();
  await phone.web.evaluate(`
    answers = [];
    const buttons = [{ text: "Cancel" }, { text: "Keep", onclick: (answer) => answers.push(answer) }];
    const scriptClass = "zorvquib.android.nativedialog.EditTextDialog";
    ask = (...children) => zorvApp.showDialog({ isNative: true, scriptClass, title: "City", buttons, children });
    ask({ value: "Berlin" });`);
  await press("Keep");
  // void keeps the result of ask from being handed back to the test.
  await phone.web.evaluate(`void ask({ value: "s3cret", type: "password" })`);
  await press("Keep");
  // The phone's calls are logged, but the password must not be among them, although the page gets
  // it as an answer.
  expect(JSON.stringify(await phone.evaluate(({ calls }) => calls))).not.toContain("s3cret");
  const scan = `zorvquib.BarcodeReader.readBarcodes({}, { success: (code) => answers.push(code) }, "Shelf")`;
  await phone.web.evaluate(scan);
  await press("Scan");
  // The answers stand in the order of the presses: the text, the password and the scanned code.
  expect(await phone.web.evaluate("answers")).toEqual(["Berlin", "s3cret", "4006381333931"]);
  // Neither the dialogs nor the scanner leave an object behind.
  expect((await see()).alive).toBe(alive);
});
