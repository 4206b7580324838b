import { type RequestCallbacks, wrapCallbacks } from "../host/request";
import type { DocumentAnswer, SelectionEvent } from "../models/document";
import { splitKeys } from "../models/elementIds";
import type { DocSelector } from "./DocSelector";
import { whenIdle } from "./whenIdle";

/** Both trees of the document: definition and data. */
const BOTH_TREES = 3;

/**
 * Tells the server that a selector now leaves out what it chose, or the other way round, and with it a choice that was made
 * under the new sign.
 */
export function sendInclude(selector: DocSelector, choice?: SelectionEvent): void {
  const { model, ckey, include } = selector;
  const service = model.getDataService()!;
  const event: SelectionEvent = { ...selector.newEvent(), ckey, changeInclude: true };
  const update = service.newUpdateWithoutCmd();
  model.sliceDeferred(update, choice ? { ...choice, events: [event, choice] } : event);
  update.actions.unshift(service.getSelectorShowAllAction({ ...event, showAll: include }));
  const [, ...extraPuKeys] = splitKeys(event.ck);
  const own: RequestCallbacks = {
    success({ data }: DocumentAnswer) {
      if (!event.disablePU) model.partialUpdate(data, model.getTargetDefn(extraPuKeys[0]));
    },
    complete: () => selector.set("wait", false),
  };
  const callbacks = wrapCallbacks(update.callback, own);
  const { actions } = update;
  selector.set("wait", true);
  whenIdle(selector, selector.controller, (history) => {
    if (!history) service.submitUpdates(actions, callbacks, update.extras);
    else {
      history.execute({
        urInfo: { extraPuKeys, treesToRender: BOTH_TREES },
        execute(this: { submit(...args: unknown[]): void }) {
          this.submit(actions, callbacks, update.extras);
        },
      });
    }
  });
}
