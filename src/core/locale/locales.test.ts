import { afterEach, expect, test, vi } from "vitest";
import { zorvquib } from "../root";
import { date } from "./date";
import { locales } from "./locales";
import { num } from "./num";

const original = { ...locales };
afterEach(() => {
  Object.assign(locales, original);
  delete zorvquib.xhr;
});

test("month names are the phone's, English ones without it", async () => {
  expect(locales.datetime.MONTHNAME_SHORT).toEqual("Jan Feb Mar Apr May Jun Jul Aug Sep Oct Nov Dec".split(" "));
  expect(locales.datetime.MONTHNAME_FULL[8]).toBe("September");
  const asked: string[] = [];
  const answer = (name: string) => (month: number) => {
    asked.push(name + month);
    return name + month;
  };
  vi.stubGlobal("zorvMobileApp", { getShortMonthName: answer("m"), getFullMonthName: answer("mois") });
  const again = new URL("./locales.ts?again", import.meta.url).href;
  const { locales: asOnPhone } = await import(/* @vite-ignore */ again);
  expect(asked).toHaveLength(24);
  expect(asOnPhone.datetime.MONTHNAME_SHORT).toEqual(asked.slice(0, 12));
  expect(asOnPhone.datetime.MONTHNAME_FULL).toEqual(asked.slice(12));
});

test("operators carry their name and type, in records of their own for every list", () => {
  const { expression } = locales;
  expect(expression.Attribute[0]).toEqual({ did: "1,6", n: "[Equals]", t: 1, tp: 1 });
  expect(expression.Attribute[0]).not.toBe(expression.Metric[0]);
  expect(expression.Element.map(({ n }) => n)).toEqual(["[In List]", "[Not In List]"]);
  // One text serves the rank and the percent operator.
  expect(expression.MetricRP.map(({ n }) => n).filter((name) => /Exclude highest/.test(name))).toEqual([
    "[Exclude highest]",
    "[Exclude highest]%",
  ]);
  expect(locales.color.colors).toHaveLength(40);
  expect(locales.color.colors[7]).toEqual({ n: "Grey-80%", v: "#333333" });
});

test("an update replaces whole tables and renews the lists made from the operators", () => {
  const onLocaleUpdated = vi.fn();
  const expr = zorvquib.expr;
  zorvquib.expr = { onLocaleUpdated };
  const { datetime } = locales;
  locales.update({ number: { DECIMALSEPARATOR: "," } });
  locales.update(null);
  locales.update({ number: null, datetime: "none" });
  expect(locales.number.DECIMALSEPARATOR).toBe(",");
  expect(locales.datetime).toBe(datetime);
  expect(onLocaleUpdated).not.toHaveBeenCalled();
  const answer = { expression: { Element: { isArray: true, length: 1, 0: { did: "1,22", n: "Dans" } } } };
  locales.update(answer);
  locales.update(answer);
  expect(locales.expression.Element).toEqual([{ did: "1,22", n: "Dans" }]);
  expect(onLocaleUpdated).toHaveBeenCalledTimes(1);
  zorvquib.expr = expr;
});

test("numbers and dates are read and written although the answer lacks separators or month names", () => {
  locales.update({ number: { DECIMALSEPARATOR: "," }, datetime: { DATEOUTPUTFORMAT: "d. MMMM yyyy" } });
  expect([num.formatByMask("#,##0.00", 1234.5), num.parseNumeric("1234,5")]).toEqual(["1234,50", 1234.5]);
  const text = date.formatDateInfo({ year: 2024, month: 3, day: 5 }, locales.datetime.DATEOUTPUTFORMAT);
  expect([text, date.isDate(text)]).toEqual(["5. March 2024", true]);
  locales.update({ number: { THOUSANDSEPARATOR: "," } });
  expect(num.formatByMask("#,##0.00", 1234.5)).toBe("1,234.50");
});

test("afternoon times keep their half, and years their century, although the answer lacks their names", () => {
  locales.update({ datetime: { DATEOUTPUTFORMAT: "d/M/yyyy", PM_NAME: "" }, validation: {} });
  const time = date.isTime("13:05", true) as string;
  expect([time, date.parseTime(time)?.hour]).toEqual(["1:05:00 PM", 13]);
  expect(date.parseDate("1/2/24", false, "d/M/yy")?.year).toBe(2024);
  expect(locales.datetime.dayShortNames).toHaveLength(7);
  expect(locales.validation).toEqual(original.validation);
  // The page's own formats begin with the month.
  expect(date.isDate("1/2/24")).toBe(false);
});

test("the server's tables are fetched until they are there", () => {
  const request = vi.fn();
  const alert = vi.fn();
  const onLoaded = vi.fn();
  zorvquib.xhr = { request };
  vi.stubGlobal("alert", alert);
  vi.stubGlobal("zorvConfig", { taskURL: "tasks", isAddSessionState: true });
  vi.stubGlobal("zorvApp", { sessionState: "s1" });
  locales.load(onLoaded);
  const [method, address, callbacks, params] = request.mock.calls[0]!;
  expect([method, address, params]).toEqual(["POST", "tasks", { taskId: "getLocaleInfo", sessionState: "s1" }]);
  callbacks.failure({ getResponseHeader: (name: string) => `${name}: no session` });
  expect(alert).toHaveBeenCalledWith("X-ZORV-TaskFailureMsg: no session");
  expect([locales.isLoaded, onLoaded.mock.calls.length]).toEqual([false, 0]);

  locales.load(onLoaded);
  request.mock.calls[1]![2].success({ number: { DECIMALSEPARATOR: "," } });
  expect(locales.number.DECIMALSEPARATOR).toBe(",");
  locales.load(onLoaded);
  expect([request.mock.calls.length, onLoaded.mock.calls.length]).toEqual([2, 2]);
});
