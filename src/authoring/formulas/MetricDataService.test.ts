import { beforeEach, expect, test, vi } from "vitest";
import { page } from "../../host/page";
import { MetricDataService as service } from "./MetricDataService";

const serverRequest = vi.fn();
beforeEach(() => {
  service.functions = null;
  sessionStorage.clear();
  serverRequest.mockReset();
  page.zorvApp = { serverRequest, localeId: "1033" };
});

const sent = () => serverRequest.mock.lastCall![0];
const SUM = "8107C31BDD9911D3B98100C04F2233EA";
const GREATEST = "B2C0FA4020C711D6AD1400C04F0423DE";
const RUNNING_SUM = "8107C328DD9911D3B98100C04F2233EA";
const OLAP_AVG = "D221F90EB35540E3A1204ED6CC9A8267";
const catalogue = JSON.stringify({
  fncs: [
    {
      n: "OLAP",
      fns: [
        { did: RUNNING_SUM, n: "RunningSum" },
        { did: OLAP_AVG, n: "OLAPAvg" },
      ],
    },
    {
      n: "basic",
      fns: [
        { did: SUM, n: "Sum's" },
        { did: GREATEST, n: "Greatest" },
      ],
    },
  ],
}).replace("'", "\\'");

test("requests carry what the server needs for them", () => {
  const formula = { tokenStreamXML: "<x/>", metricXML: "" };
  service.validateMetric({ ...formula, metricId: " ", formID: "F" }, {});
  expect(sent()).toEqual({
    ...formula,
    taskId: "validateMetric",
    metricId: " ",
    outputFlags: 327695,
    isNew: true,
    frmid: "F",
  });
  service.validateMetric({ ...formula, metricId: "M", isIDForm: false }, {});
  expect(sent()).toEqual({ ...formula, taskId: "validateMetric", metricId: "M", outputFlags: 327695 });
  service.getMetricComponents({ pattern: "re" }, {});
  expect(sent()).toMatchObject({
    taskId: "searchMetadata",
    searchPattern: "re",
    rootFolderType: 24,
    objectType: "12,13,43",
  });
  expect(sent()).not.toHaveProperty("quickSearch");
  page.zorvApp.useQuickSearch = () => 3;
  service.getFacts({}, {});
  expect(sent()).toMatchObject({ rootFolderType: 29, quickSearch: 3, nameWildcards: 16, sortKey: -1 });
  service.getMetrics({ isVerify: true }, {});
  expect(sent()).toMatchObject({ rootFolderType: 5, nameWildcards: 2 });
});

test.each([true, false])("functions are fetched once for a language; the session's store is full: %s", (isFull) => {
  if (isFull)
    vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
      throw new DOMException("full", "QuotaExceededError");
    });
  const success = vi.fn();
  service.getFunctions(null, { success });
  serverRequest.mock.lastCall![1].success(catalogue);
  service.getFunctions(null, { success });
  expect(serverRequest).toHaveBeenCalledTimes(1);
  expect(success.mock.calls[1]![0].map(({ fns }: any) => fns.map(({ n }: any) => n))).toEqual([
    ["Greatest", "Sum's"],
    ["OLAPAvg", "RunningSum"],
  ]);
  expect(sessionStorage.getItem("zorvLocaleId")).toBe(isFull ? null : "1033");
  page.zorvApp.localeId = "1031";
  service.getFunctions(null, { success });
  expect(serverRequest).toHaveBeenCalledTimes(2);
});

test("functions are told apart by their ids, also those from the session's store", () => {
  sessionStorage.setItem("functions", catalogue.replace("\\'", "'"));
  const names = (list: { n: string }[]) => list.map(({ n }) => n);
  expect(names(service.getAggFunctions())).toEqual(["Sum's"]);
  expect([names(service.getOLAPAggFunctions("running")), names(service.getOLAPAggFunctions("olap"))]).toEqual([
    ["RunningSum"],
    ["OLAPAvg"],
  ]);
  expect([service.isBasicAggMap(SUM), service.isBasicAggMap(GREATEST), service.isOLAP(SUM)]).toEqual([
    true,
    false,
    false,
  ]);
  expect([service.getBasicCategoryIndex(), service.getStringCategoryIndex()]).toEqual([0, -1]);
});
