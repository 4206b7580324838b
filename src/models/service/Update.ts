import { array } from "../../core/util/array";
import { type RequestCallbacks, wrapCallbacks } from "../../host/request";
import type { ManipulationAction, UpdateExtras } from "../doc/service";
import type { Actions } from "./actions";

/** Whoever sends the changes: the data service itself, or a command that can be undone. */
export interface Submitter {
  submit(actions: ManipulationAction[], callbacks: RequestCallbacks, extras: UpdateExtras): void;
}

interface Service {
  submitUpdates(actions: ManipulationAction[], callbacks: RequestCallbacks, extras: UpdateExtras): void;
}

export interface UpdateProps {
  actions?: Actions;
  callback?: RequestCallbacks;
  extras?: UpdateExtras;
  [member: string]: unknown;
}

const treesOf = ({ style }: UpdateExtras): number | undefined => style?.params?.treesToRender;

/** Gathers what several parts of the page want to change, to send it in one request. */
export class Update {
  actions: ManipulationAction[];
  callback: RequestCallbacks;
  extras: UpdateExtras;
  ds!: Service;
  cmd?: Submitter;

  constructor(props: UpdateProps = {}) {
    Object.assign(this, props);
    this.actions = array.ensureArray(props.actions);
    this.callback = { ...props.callback };
    this.extras = { ...props.extras };
  }

  addActions(actions?: Actions): void {
    this.actions.push(...array.ensureArray(actions));
  }

  /** The callbacks held so far run before the new ones of the same name. */
  addCallbacks(callbacks: RequestCallbacks): void {
    this.callback = wrapCallbacks(this.callback, callbacks);
  }

  /** New options replace those of the same name; the trees of both are rendered. */
  addExtras(extras: UpdateExtras): void {
    const [before, added] = [treesOf(this.extras), treesOf(extras)];
    this.extras = { ...this.extras, ...extras };
    if (before === undefined || added === undefined) return;
    const { style } = extras;
    this.extras.style = { ...style, params: { ...style!.params, treesToRender: before | added } };
  }

  add(actions?: Actions, callbacks?: RequestCallbacks | null, extras?: UpdateExtras | null): void {
    if (actions) this.addActions(actions);
    if (callbacks) this.addCallbacks(callbacks);
    if (extras) this.addExtras(extras);
  }

  addUpdate({ actions, callback, extras }: Update): void {
    this.add(actions, callback, extras);
  }

  /** Adds trees to those that the server renders. Answers all of them. */
  setTreesToRender(trees: number): number | undefined {
    if (trees) this.addExtras({ style: { params: { treesToRender: trees } } });
    return treesOf(this.extras);
  }

  submit(): void {
    const { actions, callback, extras, cmd, ds } = this;
    if (cmd) cmd.submit(actions, callback, extras);
    else ds.submitUpdates(actions, callback, extras);
  }
}
