/** Notes of the page about its state, its requests and what users do in a report. */
import type { MobileTransport } from "../../../src/core/bridges";
import type { Phone } from "../Phone";
import { nothing } from "./nothing";

export function makeTransport(phone: Phone): MobileTransport {
  let changes = 0;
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
      phone.server.request(payload, requestId, (ok, data) =>
        phone.call(`zorvquib.all[${JSON.stringify(proxyId)}]?.${answerName}?.`, requestId, ok, data),
      ),
    cancelRequest: (requestId) => phone.server.cancel(requestId),
    applyDocSelection: nothing,
    applyMultiDocSelection: nothing,
    hanlderLinkDrilling: nothing,
    handleDrill: nothing,
    applySorts: nothing,
    applyTransactionMarkRow: nothing,
    applyTransactionDataChange(nodeKey, _sliceId, cells, autoRefresh) {
      const change = { taskId: "changeData", nodeKey, cells: JSON.parse(cells) };
      phone.server.request(JSON.stringify({ params: change }), `change ${++changes}`, (ok, answer) => {
        if (!ok) phone.screen.toast(`The change was not saved: ${(answer as Error).message}`, 3000);
        else if (autoRefresh) phone.render();
      });
    },
  };
}
