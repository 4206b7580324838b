import { expect, test } from "vitest";
import { getCombColor, getUpdateColorMapAction, isColorManuallySet } from "./colorMap";

const metrics = [{ did: "M1" }, { did: "M2", um: true }, { did: "M3", rdm: true }];
const datasets = { D1: {}, D2: { mx: metrics }, D3: { mx: [{ did: "M1", um: true }] } };
const metricsTitle = { n: "Metrics", otp: "-1", es: [{ id: "e2", oid: "M2", n: "Derived" }] };
const model = { docModel: { datasets }, data: { gts: { col: [{ n: "Year" }, metricsTitle] } } };

test("the action names each element the way the server knows it", () => {
  const items = [{ tid: "A1", tp: 12, eid: "hNorth;A1" }, ...metrics.map(({ did }) => ({ tid: -1, tp: 4, eid: did }))];
  expect(getUpdateColorMapAction.call({ model }, items as any, "#ff0000")).toEqual({
    act: "updateElementsPropertiesMap",
    epm: [
      {
        epmk: [{ ob: { did: "A1", tp: 12 } }, ...metrics.map(() => ({ ob: { did: "", tp: 4 } }))],
        epmv: [
          {
            v: { vv: "#ff0000" },
            k: {
              chn: [
                { emt: 1, ei: "hNorth;A1", at: { did: "A1", tp: 12, ql: 0 } },
                { emt: 2, mt: { did: "M1", tp: 4, ql: 0 } },
                { emt: 2, ei: "e2" },
                { emt: 2, mt: { did: "M3", tp: 4, ql: 0 } },
              ],
            },
          },
        ],
      },
    ],
  });
});

test("without a colour of its own an element has its former one", () => {
  for (const color of [undefined, "", "default colour"]) {
    expect(getUpdateColorMapAction.call({ model }, [], color).epm[0]!.epmv[0]).toEqual({ k: { chn: [] } });
  }
});

test("the document tells the colour of elements", () => {
  const getColorBy = (levels: unknown[], ids: unknown[]) => ({ color: [levels, ids], isManual: true });
  const items = [{ tid: "A1", eid: "e1" }];
  const vis = { getDocModel: () => ({ getColorBy }) };
  expect([getCombColor(vis, items), isColorManuallySet(vis, items)]).toEqual([[["A1"], ["e1"]], true]);
  expect(isColorManuallySet({ model }, items)).toBeUndefined();
});
