import type { RequestCallbacks } from "../../host/request";
import type { SelectionEvent } from "../document";
import type { DocSlices } from "./DocSlices";
import type { ManipulationAction } from "./service";

/**
 * The information windows that are open for a choice which the server hasn't answered. Until then they hold what the choice
 * before has brought, and point at this one: nobody may see that, or count in it.
 */
export class AwaitedWindows {
  /** Key of the panel stack → its last choice. */
  private readonly choices = new Map<string, SelectionEvent>();

  constructor(private readonly model: DocSlices) {}

  has(key: string): boolean {
    return this.choices.has(key);
  }

  /** The windows with these keys open for a choice that is about to go out with these changes. */
  add(keys: readonly string[], event: SelectionEvent, actions: readonly ManipulationAction[]): RequestCallbacks {
    const { model, choices } = this;
    const isHeld = () => model.choices.hold(actions);
    const tell = (psKey: string) => model.raiseEvent({ name: "infoWindowAwaited", psKey, isHeld: isHeld() });
    // What was chosen last is here, also when the server can't say it again.
    const awaited = isHeld() ? [] : keys;
    for (const key of awaited) {
      choices.set(key, event);
      tell(key);
    }
    const complete = () => {
      for (const key of awaited) {
        // It has opened for another choice since.
        if (choices.get(key) !== event) continue;
        choices.delete(key);
        tell(key);
      }
    };
    return { complete };
  }
}
