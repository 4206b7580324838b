/** One tab of a strip: a label that can be edited, and a menu. What it stands for is up to the owner's hooks. */

import { mix, type Props, scriptClass } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import type { ObjEvent } from "../../core/Obj";
import { all } from "../../core/registry";
import { _MonitorsAppState, _MonitorsLayoutMode } from "../../host/monitors";
import type { DomEvent, MarkupMethods } from "../../widgets/_HasMarkup";
import { Container } from "../../widgets/Container";
import { css } from "../../widgets/css";
import { _HasOwnAvatar } from "../../widgets/dnd/_HasOwnAvatar";
import { _IsDropTarget } from "../../widgets/dnd/_IsDropTarget";
import type { DragContext } from "../../widgets/dnd/dnd";
import { dom } from "../../widgets/dom";
import { _TapsClick } from "../../widgets/mixins/_TapsClick";
import { slot } from "../../widgets/slot";
import { EditableLabel } from "../inputs/EditableLabel";
import { _HasMenuPopup } from "../menus/_HasMenuPopup";
import { MenuConfig } from "../menus/MenuConfig";
import { isAuthoring, isPresentation, isPreview } from "./authoring";
import type { TabStrip } from "./TabStrip";

/** The border of what a dragged tab is over. */
const DROP_COLOR = "#0fe88f";

/** The data of a drag. */
interface TabDrag {
  /** Where the tab was at first, and where it is now. */
  fromIdx: number;
  idx: number;
  setAvatarClass(name: string): void;
  /** The tab that it was dragged over last. */
  over?: Tab;
  isDropped?: boolean;
}

@scriptClass("zorvquib.qx.ui.tabs.Tab")
export class Tab extends mix(
  Container,
  _HasMenuPopup,
  _HasOwnAvatar,
  _IsDropTarget,
  _MonitorsAppState,
  _MonitorsLayoutMode,
  _TapsClick,
) {
  /** What the tab's menu offers: the bits of `getMenuActions`. */
  static ACTIONS = { NEW_TAB: 16, RENAME: 1, MOVE: 2, DUPLICATE: 4, DELETE: 8 };

  declare parent?: TabStrip;
  zIndex = 1;
  menuBtnNode: HTMLElement | null = null;
  lbl: EditableLabel = null!;
  title = "";
  /** Its key. */
  k?: string;
  /** Its position among the strip's tabs, and their number. */
  index = -1;
  total = -1;
  isSelected = false;
  // How much of it is in view, in pixels. The strip works it out before it scrolls.
  isCutoff = false;
  isHidden = false;
  isLeftMost = false;
  isRightMost = false;
  leftEdgeVisibleWidth = 0;
  rightEdgeVisibleWidth = 0;
  override markupString =
    `<div id="{@id}" class="zorvquib-QXTab unselectable {@cssClass}" style="{@cssText}" unselectable="on" zorvAttach:click>` +
    `<div><div class="zorvquib-QXTab-tab"></div><div class="zorvquib-QXTab-menu"></div></div></div>`;
  override markupSlots = {
    containerNode: slot(0, 0),
    menuBtnNode: slot(0, -1),
  };
  override markupMethods: MarkupMethods = {
    ontitleChange(this: Tab) {
      this.lbl.set("text", this.title);
    },
    onisSelectedChange(this: Tab) {
      css.toggleClass(this.domNode, "selected", this.isSelected);
    },
    onzIndexChange(this: Tab) {
      this.domNode!.style.zIndex = `${this.zIndex}`;
    },
  };

  override init(props?: Props): void {
    super.init(props);
    const label = new EditableLabel({
      alias: "lbl",
      editOnClick: false,
      onTextEditComplete(this: EditableLabel, isChanged: boolean, textWas: string) {
        if (!isChanged) return;
        const tab: Tab = this.parent;
        tab.title = this.text;
        tab.titleEdited(this.text, textWas);
      },
    });
    this.addChildren([label]);
  }

  override postBuildRendering(): boolean | void {
    if (!isAuthoring()) this.draggable = false;
    return super.postBuildRendering();
  }

  _onclick(event: DomEvent): void {
    if (!this.isSelected) this.tabSelected();
    this.postTabClicked(this, event.getTarget());
  }

  /** A click on the menu button opens the tab's menu. */
  postTabClicked(clicked: Tab, target: any): void {
    const tab = this.findSelectedTab(clicked, target) ?? clicked;
    // Selecting a tab may have replaced them all.
    const button = tab.destroyed ? null : tab.menuBtnNode;
    if (button && target?.className === button.className) tab.showTabMenu(tab.newTabMenu(), button);
  }

  /** Bits of `ACTIONS`. */
  getMenuActions(): number {
    return 0;
  }

  /** More entries for the menu. */
  getCustomMenu(): MenuConfig | null | void {
    return null;
  }

  /** Adds the entry that makes a new tab. A tab that offers `NEW_TAB` has to have it. */
  addNewTabMenuItem(_config: MenuConfig): void {
    this.throwAbstractMethodError("addNewTabMenuItem");
  }

  /** The last word on the menu. */
  updateMenuCfg(config: MenuConfig): MenuConfig {
    return config;
  }

  // The owner's hooks

  /** The tab that a click counts for, when it is another one. */
  findSelectedTab(_tab: Tab, _target: any): Tab | null | void {}
  tabSelected(): void {}
  titleEdited(_title: string, _titleWas: string): void {}
  tabMoved(_isLeft: boolean): void {}
  tabDeleted(): void {}
  tabDuplicated(): void {}
  showTabMenu(_config: MenuConfig, _anchor: HTMLElement): void {}

  // Drag and drop

  override isDragValid(_ctxt: DragContext): boolean {
    return this.parent!.children!.length > 1 && !this.lbl.isEditing;
  }

  override getDragData(_ctxt: DragContext): TabDrag {
    return {
      fromIdx: this.index,
      idx: this.index,
      setAvatarClass: (name) => {
        if (this.avatar) this.avatar.className = [this.avatarCssClass, "hasOwnAvatar", name].filter(Boolean).join(" ");
      },
    };
  }

  override createAvatar(): HTMLElement {
    const avatar = document.createElement("div");
    const copy = this.domNode!.cloneNode(true) as HTMLElement;
    for (const node of [copy, ...copy.querySelectorAll("[id]")]) node.removeAttribute("id");
    avatar.append(copy);
    avatar.style.margin = "-0.3125rem 0 0 0.625rem";
    return avatar;
  }

  /** A drag that ends elsewhere has moved nothing. */
  override _ondragend(ctxt: DragContext): void {
    const { idx, fromIdx, isDropped }: TabDrag = ctxt.src.data;
    if (!isDropped && idx !== fromIdx) this.parent?.moveTab(idx, fromIdx, undefined, true);
    super._ondragend(ctxt);
  }

  override allowDrop(ctxt: DragContext): boolean {
    return ctxt.src.widget.parent === this.parent;
  }

  override getDropAvatarIcon(): string {
    return "pivot";
  }

  /** The dragged tab takes this one's place at once. The owner is told when it is dropped. */
  override _ondragenter(ctxt: DragContext): void {
    super._ondragenter(ctxt);
    const drag: TabDrag = this.getContextDragData(ctxt);
    const to = this.index;
    this.parent!.moveTab(drag.idx, to, undefined, true);
    drag.idx = to;
    drag.over = this;
  }

  override _ondragover(ctxt: DragContext): void {
    const { node } = ctxt.tgt!;
    if (node === ctxt.tgtData) return;
    this.unmarkTarget(ctxt);
    node.style.borderColor = DROP_COLOR;
    ctxt.tgtData = node;
  }

  override cleanUpAfterTarget(ctxt: DragContext): void {
    this.unmarkTarget(ctxt);
    super.cleanUpAfterTarget(ctxt);
  }

  override _ondrop(ctxt: DragContext): void {
    const drag: TabDrag = this.getContextDragData(ctxt);
    drag.isDropped = true;
    // It has this tab's place already, while this one, which may be wider, is still under the pointer.
    const to = drag.over === this ? drag.idx : this.index;
    this.parent!.moveTab(drag.idx, to, drag.fromIdx);
    super._ondrop(ctxt);
  }

  // The authoring application's states

  override onAppStateChange(event: ObjEvent): void {
    super.onAppStateChange(event);
    const canEdit = !isPresentation(event.value);
    this.lbl.set("isEditing", false);
    this.lbl.set("editOnDoubleClick", canEdit);
    this.draggable = canEdit && !isPreview(event.value);
  }

  override onLayoutModeChange(event: ObjEvent): void {
    super.onLayoutModeChange(event);
    this.draggable = !isPresentation(event.value) && !isPreview(event.value);
  }

  private unmarkTarget({ tgtData }: DragContext): void {
    if (tgtData) tgtData.style.borderColor = "";
  }

  private newTabMenu(): MenuConfig {
    const config = new MenuConfig({
      supportsScroll: true,
      alignWithAnchor: true,
      isHostedWithin: false,
      maxHeight: dom.getMaxScrollHeight(),
    });
    const { id, index, total } = this;
    const { NEW_TAB, RENAME, MOVE, DUPLICATE, DELETE } = Tab.ACTIONS;
    const actions = this.getMenuActions();
    const add = (descriptor: number, text: string, cssClass: string, run: (tab: Tab) => void) => {
      config.addMenuItem(desc(descriptor, text), cssClass, () => {
        if (all[id]) run(all[id]);
      });
    };
    if (actions & NEW_TAB) this.addNewTabMenuItem(config);
    if (actions & DUPLICATE) add(3397, "Duplicate", "dup", (tab) => tab.tabDuplicated());
    if (actions & MOVE && index > 0) add(5362, "Move Left", "lft", (tab) => tab.tabMoved(true));
    if (actions & MOVE && index < total - 1) add(5363, "Move Right", "rgt", (tab) => tab.tabMoved(false));
    config.addSeparator();
    if (actions & RENAME) add(1388, "Rename", "rnm", (tab) => tab.lbl.set("isEditing", true));
    if (actions & DELETE && total > 1) add(629, "Delete", "cls", (tab) => tab.tabDeleted());
    const more = this.getCustomMenu();
    if (more?.hasMenuItems()) {
      config.addSeparator();
      config.absorbMenuItems(more);
    }
    if (more) config.addDisposable(more);
    return this.updateMenuCfg(config);
  }
}
