/** Selects in the lists of a tree. A press reaches every list around it; only the innermost one takes it. */
import { now, publish } from "../../core/root";
import { dom } from "../../widgets/dom";
import { ListSelector, type Selector } from "./ListSelector";

/** Where every listener gets an event object of its own, presses as close as this (in milliseconds) are the same. */
const SAME_PRESS = 50;

export const TreeNodeSelector = publish("zorvquib.TreeNodeSelector", {
  ...ListSelector,

  /** Answers whether this list took the press. */
  premousedown(list, container, event) {
    const tree = list.tree ?? list;
    const last: { e: unknown; time: number } | undefined = tree.lastMouseDown;
    if (!event.e || last?.e === event.e) return false;
    if (dom.isIE && last && now() - last.time < SAME_PRESS) return false;
    ListSelector.premousedown(list, container, event);
    tree.onnodemousedown?.(event);
    tree.lastMouseDown = { e: event.e, time: now() };
    return true;
  },
} satisfies Selector as Selector);
