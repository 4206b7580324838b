import { mix, type Props, scriptClass } from "./classes";
import { _Provider, Base } from "./Obj";
import { publisher } from "./publisher";
import { registry } from "./registry";
import type { AnyMap } from "./root";
import { array } from "./util/array";

/** A list that bindings and widgets can follow. */
export type ObservableList<T = any> = T[] & Arr;

/** What turns a list into an observable one: the list itself gets these members, so its holders keep the same object. */
@scriptClass("zorvquib.Arr")
export class Arr extends mix(Base, _Provider) {
  /** A binding on the length listens to these events. */
  length_bindEvents = ["add", "remove"];
  onadd?(event: AnyMap): unknown;
  onremove?(event: AnyMap): unknown;
  /** Runs when the list is registered. */
  postCreate?(): void;

  static makeObservable<T>(list: T[], props?: Props): ObservableList<T>;
  static makeObservable<T>(list?: T[] | null, props?: Props): ObservableList<T> | undefined;
  static makeObservable(list?: any[] | null, props: Props = {}) {
    if (!list) return undefined;
    props.data = list;
    return Arr.prototype.init(props);
  }

  /** Takes the list from `data`, or the argument itself as the list, and answers it observable. */
  override init(given?: Props | any[] | null): ObservableList {
    let props: Props | undefined;
    let data: any = given;
    if (given && typeof given === "object" && "data" in given) {
      ({ data, ...props } = given);
      delete given.data;
    }
    const list: AnyMap = Array.isArray(data) ? data : [];
    for (const name in Arr.prototype) list[name] = (Arr.prototype as AnyMap)[name];
    for (const name in props) list[name] = props[name];
    list.postApplyProperties?.();
    registry.add(list);
    list.postCreate?.();
    return list as ObservableList;
  }

  /** Inserts items, at the end by default. */
  add(this: ObservableList, items?: any[] | null, index?: number | null, silent?: boolean): void {
    if (!items?.length) return;
    const at = index ?? this.length;
    array.insert(this, at, items);
    if (!silent && (this.onadd || publisher.hasSubs(this.id, "add"))) {
      this.raiseEvent({ name: "add", value: items, index: at });
    }
  }

  /** Takes items out, one by default. */
  remove(this: ObservableList, index?: number | null, count?: number | null, silent?: boolean): void {
    if (index == null || count === 0) return;
    const value = this.splice(index, count ?? 1);
    if (!silent && (this.onremove || publisher.hasSubs(this.id, "remove"))) {
      this.raiseEvent({ name: "remove", value, index });
    }
  }

  /** Ends the list as an observable one. Its items stay. */
  override destroy(): void {
    super.destroy();
    registry.remove(this);
  }
}
