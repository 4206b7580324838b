import { expect, test, vi } from "vitest";
import { page } from "../../host/page";
import { SimpleXHR } from "../../host/web/SimpleXHR";
import { ViewerXtabModel } from "../../models/xtab/ViewerXtabModel";
import type { GraphArea } from "./areas";
import type { DocXtabGraph } from "./DocXtabGraph";
import { graphMenu } from "./graphMenu";

test("a link takes along what the area stands for", () => {
  const els = [{ id: "region", ei: "hNorth;region", disp_n: "North", emt: 1 }];
  vi.spyOn(SimpleXHR.prototype, "request").mockImplementation((_method, _address, callbacks) =>
    callbacks?.success?.({ els }),
  );
  page.zorvConfig = { taskURL: "" };
  const onLink = vi.fn();
  const graph = { docModel: {}, model: new ViewerXtabModel({ data: {} }), controller: { onLink } };
  const ans = [{ pid: "where", m: 4, pt: 2, dunits: [{ id: "region" }] }];
  const links = [
    { n: "Site", url: "sites?of=&CurrentElement" },
    { n: "Report", target: { did: "sales", t: 3 }, ans },
  ];
  const area = { shape: "rect", lm: [{ links }] } as unknown as GraphArea;
  const menu = graphMenu(graph as unknown as DocXtabGraph, area, new MouseEvent("contextmenu"), { x: 1, y: 1 });
  const submenu = menu.menus[0]!.fn() as typeof menu;
  for (const { fn } of submenu.menus) fn();
  const [[, toSite], [, toReport]] = onLink.mock.calls as [any, any][] as [[any, any], [any, any]];
  expect([toSite.url, toReport.link.toXml()]).toEqual([
    "sites?of=hNorth;region",
    expect.stringContaining('ei="hNorth;region"'),
  ]);
});
