/** Describes a small editor that opens beside a menu entry: its widgets, their data, and what OK and Cancel do. */
import { _HasBindings } from "../../core/bindings";
import { mix, type Props, scriptClass } from "../../core/classes";
import { Obj } from "../../core/Obj";
import { all } from "../../core/registry";
import { emptyFn } from "../../core/root";
import { hash } from "../../core/util/hash";
import { MenuEditor } from "./MenuEditor";
import { MenuPopupConfig } from "./MenuPopupConfig";

type Answer = (data: any, editor: MenuEditor) => unknown;

@scriptClass("zorvquib.ui.menus.EditorConfig")
export class EditorConfig extends mix(MenuPopupConfig, _HasBindings) {
  /** What the contents and the handlers share. Plain data becomes observable. */
  data: any = null;
  fnOk: Answer = emptyFn;
  fnCancel: Answer = emptyFn;
  /** The buttons follow them. */
  okEnabled = true;
  cancelEnabled = true;
  okVisible = true;
  cancelVisible = true;
  okBtnText?: string;
  cancelBtnText?: string;
  /** A widget below the buttons. */
  bottomNode?: Props;
  /** Runs when the editor has opened. */
  onOpen?: (this: MenuEditor) => void;
  /** As for a menu. */
  supportsScroll?: boolean;
  maxHeight?: number;

  override init(props?: Props): void {
    super.init(props);
    const { data } = this;
    if (data && !all[data.id]) hash.make(data, Obj, { id: data.id });
    this.initBindings();
  }

  override clear(): void {
    super.clear();
    this.data = null;
    this.fnOk = emptyFn;
    this.fnCancel = emptyFn;
  }

  override newInstance(): MenuEditor {
    return new MenuEditor({ popupConfig: this });
  }

  override destroy(owner?: boolean): void {
    if (this.destroyed) return;
    this.data?.destroy?.();
    this.destroyBindings();
    super.destroy(owner);
  }
}
