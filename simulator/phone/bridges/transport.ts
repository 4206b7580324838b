/** Notes of the page about its state, its requests and what users do in a report. */
import type { MobileTransport } from "../../../src/core/bridges";
import { toQuery } from "../../../src/host/query";
import { SORTED_TREE, sortRows } from "../../reports/sortRows";
import { enterOnPhone, markOnPhone } from "../../tasks/documents";
import type { Phone } from "../Phone";
import { nothing } from "./nothing";

/** What happens to a row; the other action takes its mark back. */
const MARK = 2;

/** Milliseconds that answers take from the server, in turns: some overtake those before them. */
const WAYS_BACK = [0, 200, 50];

export function makeTransport(phone: Phone): MobileTransport {
  let changes = 0;
  let answers = 0;
  return {
    webViewInitComplete: () => phone.later(() => phone.render()),
    loadModelComplete: nothing,
    beforeRenderStart: nothing,
    onRenderComplete: nothing,
    registerForBlankSpaceTaps() {
      phone.hearsBlankSpaceTaps = true;
    },
    unregisterForBlankSpaceTaps() {
      phone.hearsBlankSpaceTaps = false;
    },
    serverRequest: (proxyId, requestId, payload, answerName) =>
      phone.server.request(payload, requestId, (ok, data) => {
        const answer = () =>
          phone.call(`zorvquib.all[${JSON.stringify(proxyId)}]?.${answerName}?.`, requestId, ok, data);
        phone.later(answer, WAYS_BACK[answers++ % WAYS_BACK.length]);
      }),
    cancelRequest: (requestId) => phone.server.cancel(requestId),
    applyDocSelection: nothing,
    applyMultiDocSelection: nothing,
    hanlderLinkDrilling: () => phone.screen.tellOfApp("what the link leads to"),
    handleDrill: () => phone.screen.tellOfApp("the report that the drill leads to"),
    applySorts(_unitKey, sortType, id, _formId, ascending, _column, order) {
      const report = phone.getReport()!;
      const original = phone.reports.find((one) => one.id === report.id) ?? report;
      phone.report = { ...original, getConfiguration: () => sorted(original.getConfiguration(), order && id) };
      phone.later(() => phone.render());

      function sorted(configuration: any, by: string | 0): object {
        if (!by) return configuration;
        const { gts, vp } = configuration.model;
        const metric = gts.col[0].es.findIndex(({ oid }: any) => oid === id);
        const own = [vp.lam, "", vp.gtam][metric];
        // The column of a tree has the name of its outermost level.
        const isTree = sortType === SORTED_TREE;
        const title = own || (gts.col[0].es[metric] ?? gts.row.find((one: any) => isTree || one.id === id)).n;
        const model = sortRows(configuration.model, by, ascending, isTree);
        return { ...configuration, model: { ...model, vp: { ...vp, sc: title, so: String(!ascending) } } };
      }
    },
    applyTransactionMarkRow(nodeKey, _sliceId, row, action) {
      if (!phone.getReport()?.isApp) markOnPhone(nodeKey!, row, action === MARK);
    },
    applyTransactionDataChange(nodeKey, _sliceId, cells, autoRefresh) {
      // The documents of the app are the page's own.
      if (phone.getReport()?.isApp) return;
      const change = { taskId: "changeData", nodeKey, cells: JSON.parse(cells) };
      enterOnPhone(nodeKey!, change.cells);
      phone.server.request(`?${toQuery(change)}`, `change ${++changes}`, (ok, answer) => {
        if (!ok) phone.screen.toast(`${(answer as Error).message} The phone keeps the change.`, 3000);
        else if (autoRefresh) phone.render();
      });
    },
  };
}
