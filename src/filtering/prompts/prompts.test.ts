import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { locales } from "../../core/locale/locales";
import { useLocale } from "../../core/locale/locales.fixture";
import { all } from "../../core/registry";
import { zorvquib } from "../../core/root";
import { page } from "../../host/page";
import { GeoLocation } from "./GeoLocation";
import { WebConstantPrompt } from "./WebConstantPrompt";
import { WebElementsPrompt } from "./WebElementsPrompt";
import type { WebGeoConstantPrompt } from "./WebGeoConstantPrompt";
import { type PromptRecord, STYLES } from "./WebPrompt";
import { WebPrompts } from "./WebPrompts";

let before: unknown;
beforeEach(() => {
  before = page.zorvApp;
  vi.spyOn(zorvquib, "alert").mockReturnValue(undefined);
});
afterEach(() => {
  page.zorvApp = before;
  vi.unstubAllGlobals();
});

const properties = (values: Record<string, string>) => Object.entries(values).map(([n, v]) => ({ n, v }));
const valuePrompt = (style: string, more: PromptRecord & { props?: Record<string, string> } = {}): PromptRecord => {
  const { props, ...record } = more;
  return { ptp: 1, dptp: 1, ttl: "Amount", datatp: 6, prs: properties({ DisplayStyle: style, ...props }), ...record };
};
function makeValue(...args: Parameters<typeof valuePrompt>): WebConstantPrompt {
  const prompt = new WebConstantPrompt();
  prompt.populate(valuePrompt(...args));
  return prompt;
}
const messageOf = (work: () => unknown): string | undefined => {
  try {
    work();
    return undefined;
  } catch (error) {
    return (error as Error).message;
  }
};

describe("a value prompt", () => {
  test.each<[string, number, string, string, string, RegExp | undefined]>([
    ["a number below the limit", 6, "10", "", "5", /5.*smaller.*10/],
    ["a number above the limit, which has more digits", 6, "", "10", "5", undefined],
    ["a number above the limit", 6, "", "10", "50", /50.*bigger.*10/],
    ["letters", 6, "", "", "abc", /Not a number/],
    ["nothing where a number may be left out", 6, "10", "", "", undefined],
    ["another flag", 24, "", "", "2", /2.*Boolean/],
    ["a flag", 24, "", "", "1", undefined],
    ["a long text", 8, "", "3", "four", /four.*length.*bigger.*3/],
    ["a short text", 8, "2", "", "x", /length.*smaller/],
    ["no text", 8, "2", "", "", undefined],
    ["an early date", 14, "1/5/2026", "", "1/4/2026", /earlier/],
    ["a date in range", 14, "1/5/2026", "1/7/2026", "1/6/2026", undefined],
    ["anything of another type", 25, "5", "6", "x", undefined],
  ])("judges %s", (_, datatp, min, max, answer, message) => {
    const prompt = makeValue("Text box", { datatp, min, max });
    const told = messageOf(() => prompt.setAnswerValue(answer));
    if (message) expect(told).toMatch(message);
    else expect([told, prompt.answer]).toEqual([undefined, answer]);
    if (message) expect(prompt.answer).toBeUndefined();
  });

  test("must be answered when it is required", () => {
    expect(messageOf(() => makeValue("Text box", { reqd: true }).validate())).toMatch(/\(Amount\) requires/);
    expect(messageOf(() => makeValue("Text box", { reqd: true, ans: { text: "0" } }).validate())).toBeUndefined();
  });

  test("keeps numbers with a point, and shows and sends them in the language's form", () => {
    const { DECIMALSEPARATOR } = locales.number;
    locales.number.DECIMALSEPARATOR = ",";
    try {
      const prompt = makeValue("Text box", { loc: { pin: 1, did: "P", t: 10 } });
      prompt.setAnswerValue("12,5");
      expect([prompt.answer, prompt.getDisplayValue()]).toEqual(["12.5", "12,5"]);
      expect(prompt.getAnswerXML()).toBe("12.5");
      const list = new WebPrompts({ rsl: { prompts: [] } });
      list.prompts = [prompt];
      expect(list.getAnswerXML()).toBe(`<rsl lcl="1033" ><pa pt="1" pin="1" did="P" tp="10" >12,5</pa></rsl>`);
    } finally {
      locales.number.DECIMALSEPARATOR = DECIMALSEPARATOR;
    }
  });

  test.each([
    ["English", "0.5", "1,500.5", "10.5", "10.5"],
    ["German", "0,5", "1.500,5", "10,5", "10,5"],
    ["German", "0.5", "1500.5", "10.5", "10,5"],
    ["French", "0,5", "1 500,5", "1 010,5", "1010,5"],
    ["French", "0.5", "1500.5", "10.5", "10,5"],
  ] as const)("reads limits and the proposed answer as the server writes them: %s, %s to %s", (...given) => {
    const [language, min, max, text, shows] = given;
    useLocale(language);
    try {
      const slider = makeValue("Slider", { min, max, ans: { text } });
      expect([slider.min, slider.max, slider.getDisplayValue()]).toEqual([0.5, 1500.5, shows]);
      const typed = makeValue("Text box", { min, max, ans: { text } });
      const outside = ["0.4", "1500.6"].map((answer) => !!messageOf(() => typed.setAnswerValue(answer)));
      expect([messageOf(() => typed.validate()), typed.getDisplayValue(), ...outside]).toEqual([
        undefined,
        shows,
        true,
        true,
      ]);
    } finally {
      useLocale("English");
    }
  });

  test.each([
    ["Wheel", 6, {}, STYLES.STEPPER],
    ["Text box", 14, {}, STYLES.CALENDAR],
    ["Text box", 14, { ShowTime: "-1" }, STYLES.TIME],
    ["Text box", 8, {}, STYLES.TEXT],
    ["Barcode", 8, {}, STYLES.BARCODE],
  ])("is shown as %s for the type %i", (style, datatp, props, expected) => {
    expect(makeValue(style, { datatp, props: props as Record<string, string> }).getStyle()).toBe(expected);
  });
  test("of an unknown style says so each time", () => {
    const prompt = makeValue("GeoLocation");
    for (const _ of [1, 2]) expect(messageOf(() => prompt.getStyle())).toMatch(/Unknown prompt style/);
  });

  test("steps exactly, within its limits, also from 0", () => {
    const stepper = makeValue("Stepper", { min: "0", max: "0.3", props: { Interval: "0.2" }, ans: { text: "0.1" } });
    expect([stepper.canStepUp(), stepper.canStepDown()]).toEqual([true, false]);
    stepper.stepUp();
    stepper.stepUp();
    expect([stepper.answer, stepper.canStepUp()]).toEqual(["0.3", false]);
    const whole = makeValue("Stepper", { datatp: 1, min: "0", max: "5" });
    expect([whole.getDisplayValue(true, true), whole.canStepUp()]).toEqual(["0", true]);
    whole.stepUp();
    expect(whole.answer).toBe("1");
  });
  test.each([
    ["-5", "5", 0],
    ["2", "9", 2],
    ["-9", "-2", -2],
  ])("without an answer steps from the value nearest to 0: %s to %s", (min, max, expected) => {
    const stepper = makeValue("Stepper", { min, max, ans: { text: "" } });
    expect([stepper.getDisplayValue(true, true), `${stepper.answer}`]).toEqual([String(expected), String(expected)]);
  });

  test("of a slider begins inside its limits, and a switch is on or off", () => {
    const answers = ["", "1", "99"].map((text) => makeValue("Slider", { min: "2", max: "10", ans: { text } }).answer);
    expect(answers).toEqual([2, 2, 10]);
    const flag = makeValue("Switch", { datatp: 24, ans: { text: "1" } });
    expect(flag.getDisplayValue()).toBe(true);
    flag.toggleSwitch();
    expect([flag.answer, flag.getDisplayValue()]).toEqual(["0", false]);
    const unanswered = makeValue("Switch", { props: { OnValue: "Y", OffValue: "N" } });
    expect([unanswered.getDisplayValue(true, true), unanswered.answer]).toEqual([false, "N"]);
  });

  test("with a time gives dates one", () => {
    const prompt = makeValue("Text box", {
      datatp: 14,
      props: { ShowTime: "-1" },
      min: "1/5/2026",
      ans: { text: "x" },
    });
    expect([prompt.min, prompt.answer]).toEqual(["1/5/2026 12:00:00 AM", "x"]);
  });
});

describe("an element prompt", () => {
  const choice = (n: string) => ({ v: `h${n};A:1`, n, t: 1 });
  const record = (more: object = {}, props: Record<string, string> = {}): PromptRecord => ({
    ...{ ptp: 2, dptp: 2, ttl: "Day", orgn: { did: "A", dateFormID: "F" }, prs: properties(props) },
    ...more,
  });
  function make(...args: Parameters<typeof record>): WebElementsPrompt {
    const prompt = new WebElementsPrompt();
    prompt.populate(record(...args));
    return prompt;
  }

  test("counts the choices", () => {
    const prompt = make({ min: "1", max: "1" });
    expect(messageOf(() => prompt.setAnswerValue([choice("a"), choice("b")]))).toMatch(/\(2\).*more.*\(1\)/);
    expect(messageOf(() => prompt.setAnswerValue([]))).toMatch(/\(0\).*fewer.*\(1\)/);
    prompt.setAnswerValue([choice("a")]);
    expect([prompt.getAnswersCount(), prompt.getDisplayValue()]).toEqual([1, "a"]);
    expect(prompt.getAnswerXML()).toContain(`<e ei="ha;A:1" emt="1" art="1" disp_n="a" ></e>`);
    expect(messageOf(() => make({ reqd: true, min: "1" }).validate())).toMatch(/requires an answer/);
  });

  test("offers what the server suggests, or searches", () => {
    const suggested = make({ suggest: [choice("a")] });
    expect([suggested.getAvailable().size(), suggested.canSearch()]).toEqual([1, false]);
    const place = { DisplayStyle: "GeoLocation", LookupForm: "Z~21~Zip~0" };
    const free = make({ fres: { xml: "<f/>" }, dsrcs: "<d/>" }, place);
    expect([free.canSearch(), free.searchTarget]).toMatchObject([true, { did: "Z", t: 21, n: "Zip", st: 0 }]);
    expect(free.getSearch("x", true, true).getBrowseConfig()).toMatchObject({
      ...{ attributeID: "A", searchPattern: "x", matchCase: true, targetAttributeID: "Z", filterXML: "<f/>" },
      dataSourcesXML: "<d/>",
    });
  });

  test("looks up the elements of chosen dates, and keeps the dates when there are none", () => {
    const asked: any[] = [];
    page.zorvApp = { serverRequest: (task: any, callbacks: any) => void asked.push({ ...task, ...callbacks }) };
    const prompt = make({ ans: { elms: [choice("old")] } }, { DisplayStyle: "Calendar" });
    prompt.setAnswerValue(["1/2/2026", "1/3/2026"]);
    expect([prompt.getAnswersCount(), prompt.getDisplayValue()]).toEqual([2, "1/2/2026,1/3/2026"]);
    expect(prompt.getAnswerAsDateArray()).toMatchObject([{ day: 2, n: "1/2/2026" }, { day: 3 }]);
    expect(prompt.getAnswerXML()).not.toContain("<e ");
    expect(zorvquib.alert).toHaveBeenCalledTimes(1);

    const list = new WebPrompts();
    list.prompts = [prompt];
    const [success, failure] = [vi.fn(), vi.fn()];
    list.prepareAnswer({ success, failure });
    expect(asked[0].shortFilterXML).toMatch(/^<f .*1\/2\/2026.*1\/3\/2026.*fnt="22"/);
    asked[0].success({ items: [], totalSize: 0 });
    expect(failure.mock.lastCall![0].message).toMatch(/No data found/);
    expect([prompt.getAnswersCount(), prompt.answer.size()]).toEqual([2, 1]);
    list.prepareAnswer({ success, failure });
    asked[1].success({ items: [{ tzlid: "h2;A:1", n: "Jan 2", emt: 1 }], totalSize: 1 });
    expect([success.mock.calls.length, failure.mock.calls.length, prompt.getDisplayValue()]).toEqual([1, 1, "Jan 2"]);
  });
});

describe("all prompts", () => {
  const place = (coordinate: string) => valuePrompt("GeoLocation", { props: { GeographicCoordinate: coordinate } });
  const server: { lcl: number; prompts: PromptRecord[] } = {
    lcl: 1031,
    prompts: [
      valuePrompt("Text box", { datatp: 8 }),
      place("0"),
      { ptp: 4, ans: { xml: "<kept/>" } },
      { ptp: 2, dptp: 2, orgn: { did: "A" } },
      place("1"),
    ],
  };

  test("merge the device's place, and send unknown answers back as they came", () => {
    const list = new WebPrompts({ rsl: server });
    expect(list.prompts.map(({ promptType }) => promptType)).toEqual([1, 1.5, 4, 2]);
    (list.get(0) as WebConstantPrompt).setAnswerValue("x");
    const location = list.get(1) as WebGeoConstantPrompt;
    expect(location.getDisplayValue()).toContain("Update Current Location");
    location.setAnswerValue(48.1, 11.5);
    expect([location.getDisplayValue(), location.mn]).toEqual(["(48.1,11.5)", "Searching..."]);
    const xml = list.getAnswerXML();
    expect(xml).toMatch(/^<rsl lcl="1031" ><kept\/><pa/);
    expect([...xml.matchAll(/<pa /g)].length).toBe(4);
    expect(new WebPrompts({ rsl: server, mergeGeoPrompts: false }).size()).toBe(5);
  });

  test("take answers that were kept, also from other prompts", () => {
    const list = new WebPrompts({ rsl: server });
    (list.get(0) as WebConstantPrompt).setAnswerValue("x");
    (list.get(3) as WebElementsPrompt).setAnswerValue([{ v: "h1:1", n: "One" }]);
    const next = new WebPrompts({ rsl: server });
    next.populateAnswers(list.buildAnswerObject());
    expect([next.get(0)!.getDisplayValue(), next.get(3)!.getDisplayValue()]).toEqual(["x", "One"]);
    next.populateAnswers([{ ans: { elms: [] } }, {}, {}, { ans: { text: "y" } }, {}, {}]);
    expect([next.get(0)!.getDisplayValue(), next.get(3)!.getDisplayValue()]).toEqual(["x", "One"]);
  });

  test("keep the device's place, and that a text was emptied", () => {
    const rsl = { prompts: [valuePrompt("Text box", { datatp: 8, ans: { text: "default" } }), place("0"), place("1")] };
    const list = new WebPrompts({ rsl });
    (list.get(0) as WebConstantPrompt).setAnswerValue("");
    (list.get(1) as WebGeoConstantPrompt).setAnswerValue(48.1, 11.5);
    const next = new WebPrompts({ rsl });
    next.populateAnswers(list.buildAnswerObject());
    expect(next.getAnswerXML().match(/(?<= >)[^<>]*(?=<\/pa>)/g)).toEqual(["", "48.1", "11.5"]);
  });

  test("end with all that they have asked", () => {
    const living = Object.keys(all).length;
    page.zorvApp = { serverRequest: vi.fn() };
    const list = new WebPrompts({ rsl: server });
    const elements = list.get(3) as WebElementsPrompt;
    elements.getAvailable();
    elements.dateAnswer = ["1/2/2026", "1/3/2026"];
    elements.syncDateAnswer();
    expect(page.zorvApp.serverRequest).toHaveBeenCalled();
    list.destroy();
    expect(Object.keys(all).length).toBe(living);
  });

  test("without any are ready at once, and unknown places only alert", () => {
    const list = new WebPrompts({ rsl: {} });
    const success = vi.fn();
    list.prepareAnswer({ success });
    expect([list.isEmpty(), list.getAnswerXML(), success.mock.calls.length]).toEqual([
      true,
      `<rsl lcl="1033" ></rsl>`,
      1,
    ]);
    expect(list.get(0)).toBeUndefined();
    expect(zorvquib.alert).toHaveBeenCalledTimes(1);
  });
});

describe("the device's place", () => {
  test("is asked for once for all that wait, and again when one of them asks anew", () => {
    const getGeoLocation = vi.fn();
    vi.stubGlobal("zorvMobileApp", { getGeoLocation });
    const places: string[] = [];
    const ask = () =>
      GeoLocation.getCurrentLocation({
        success: (lat, lng) => places.push(`${lat} ${lng}`),
        failure: (e) => places.push(e!),
      });
    GeoLocation.getCurrentLocation({
      success() {
        ask();
        throw new Error("A broken caller");
      },
    });
    ask();
    const error = vi.spyOn(console, "error").mockReturnValue(undefined);
    GeoLocation.updateLocation({ coords: { latitude: 1, longitude: 2 } });
    expect([places, getGeoLocation.mock.calls.length, error.mock.calls.length]).toEqual([["1 2"], 2, 1]);
    GeoLocation.updateLocation({ err: "off" });
    expect(places[1]).toBe("Error in updating geo location information.off");
  });

  test("has an address from the phone app, whatever the order of its answers", () => {
    const findAddress = vi.fn();
    vi.stubGlobal("zorvMobileApp", { findAddress, useNativeMap: () => true });
    const found: unknown[] = [];
    for (const lat of [1, 2]) {
      GeoLocation.findAddress(
        { lat, lng: 0 },
        {
          success: ([first]) => found.push([lat, first!.formatted_address]),
          failure: (_, status) => found.push(status),
        },
      );
    }
    const [first, second] = findAddress.mock.calls.map(([, , , id]) => id);
    GeoLocation.findAddressCallback({ status: "OK", results: [{ formatted_address: "Two" }] }, null, second);
    GeoLocation.findAddressCallback({ status: "ZERO_RESULTS" }, null, first);
    expect([first === second, found]).toEqual([false, [[2, "Two"], "ZERO_RESULTS"]]);
  });

  test("has none while the map service is out of reach", async () => {
    const failure = vi.fn();
    vi.stubGlobal("zorvConfig", { mapServiceURL: "https://127.0.0.1:1/maps/api/js" });
    GeoLocation.findAddress({ lat: 1, lng: 2 }, { failure });
    await expect.poll(() => failure.mock.calls.length).toBe(1);
    expect(document.querySelector("script[src*=maps]")).toBeNull();
    GeoLocation.findAddress({ lat: 1, lng: 2 }, { failure });
    await expect.poll(() => failure.mock.calls.length).toBe(2);
  });
});
