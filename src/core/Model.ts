import { _HasChildren } from "./_HasChildren";
import { _LoadsScript } from "./_LoadsScript";
import { _HasBindings } from "./bindings";
import { mix, type Props, scriptClass } from "./classes";
import { Obj } from "./Obj";

/** A data object that owns a tree of children. The bindings of the whole tree start when its root is made. */
@scriptClass("zorvquib.Model")
export class Model extends mix(Obj, _LoadsScript, _HasChildren, _HasBindings) {
  override init(props?: Props): void {
    super.init(props);
    if (this.children) this.initChildren();
    if (!this.parent) this.initBindings();
  }

  override destroy(owner?: boolean): void {
    if (this.children) this.destroyChildren(true);
    if (this.bindings) this.destroyBindings();
    super.destroy(owner);
  }
}
