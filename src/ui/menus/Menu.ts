/** A menu: a list of entries that run something or open a popup beside themselves. */
import { mix, type Props, scriptClass } from "../../core/classes";
import { all } from "../../core/registry";
import { page } from "../../host/page";
import type { DomEvent, MarkupMethods } from "../../widgets/_HasMarkup";
import { css } from "../../widgets/css";
import { isCutOff } from "../../widgets/cutOff";
import { dom } from "../../widgets/dom";
import { _HasUITheme } from "../../widgets/mixins/_HasUITheme";
import { _TapsClick } from "../../widgets/mixins/_TapsClick";
import { _CanAutoClose } from "../../widgets/popup/_CanAutoClose";
import { _IsPopup } from "../../widgets/popup/_IsPopup";
import { ENUM_CORNERS } from "../../widgets/popup/PopupConfig";
import { _HasScroller } from "../../widgets/touch/_HasScroller";
import { _HasListTooltip } from "../lists/_HasListTooltip";
import { _IsList, type ItemProps, toAttribute } from "../lists/_IsList";
import { indexOf, type SelectionEvent } from "../lists/_ListSelections";
import { ListBase } from "../lists/ListBase";
import { _HasMenuPopup } from "./_HasMenuPopup";
import { _IsMenuPopup } from "./_IsMenuPopup";
import type { MenuConfig, MenuEntry } from "./MenuConfig";
import { heightLimit, hidePlatformBar } from "./scrolling";

/** Milliseconds that the pointer rests on an entry before the popup beside it opens or closes. */
const REST = 400;
/** The class of an entry's arrow. */
const ARROW = "arw";
/** Marks an entry with an action whose popup is about to open. */
const ABOUT_TO_OPEN = "hlt-ax";

/** The markup of plain entries and of those with a popup, shared by all menus. */
const templates: Partial<Record<"plain" | "popup", string>> = {};

@scriptClass("zorvquib.ui.menus.Menu")
export class Menu extends mix(
  mix(ListBase, _IsList, _HasMenuPopup, _IsPopup, _IsMenuPopup),
  _CanAutoClose,
  _HasListTooltip,
  _HasScroller,
  _HasUITheme,
  _TapsClick,
) {
  declare popupConfig: MenuConfig;
  /** An entry can be chosen again and again. */
  override selectionPolicy: string | null = "reselect";
  override locksHover = true;
  override closeOnClick = true;
  override themeClassName = "quib-theme-dark";
  override icnCss = "zorvquib-ui-Menu-item-container";
  override tooltipCss = { leftCssClass: "menuTooltip", rightCssClass: "menuTooltip" };
  /** For the popups opened from entries: false measures these without the page's scroll offsets. */
  includeScroll?: boolean;
  onCloseMenuCallBack: (() => void) | null = null;
  /** What the click hit that is being handled. */
  _clickTarget?: any;
  override markupMethods: MarkupMethods = {
    onvisibleChange(this: Menu) {
      css.toggleClass(this.domNode, "visible", this.visible);
    },
  };

  override init(props?: Props): void {
    super.init(props);
    const config = this.popupConfig;
    if (page.zorvApp?.isQuendle) this.themeClassName = "quib-theme-light";
    this.items = config.getMenuItems();
    const classes = ["zorvquib-ui-Menu", "unselectable", config.menuCssClass, config.hasToggleItem && "hasToggleItem"];
    css.addWidgetCssClass(this, classes.filter(Boolean) as string[]);
    this.icnCssText += heightLimit(config);
    this.useRichTooltip = config.useTooltip;
    (this as Props).tstid = config.tstid;
  }

  override postBuildRendering(): boolean | void {
    const result = super.postBuildRendering();
    // It is measured when it is rendered, before it shows.
    this.later("updateScrollbars", { after: 10 });
    return result;
  }

  /** Any menu may be higher than the page of a phone that lies on its side. */
  override setupScrollNodes(): void {
    this.scrollNode = this.itemsContainerNode!;
    this.scrollbarHostNode = this.domNode;
  }

  override updateScrollbars(): void {
    super.updateScrollbars();
    if (this.hasCustomScrollbar) hidePlatformBar(this.scrollNode);
  }

  override _onscroll(event?: any): void {
    this.closePopup();
    super._onscroll(event);
  }

  override getItemMarkup(entry: MenuEntry, index: number): string {
    if (entry.getItemMarkup) return entry.getItemMarkup.call(this, entry, index);
    const template = (templates[entry.pop ? "popup" : "plain"] ??= this.makeTemplate(entry, index));
    if (!entry.tstid) return template;
    return template.replace("<{@tag}", (tag) => `${tag} tstid="${toAttribute(entry.tstid)}"`);
  }

  override getItemProps(entry: MenuEntry, index: number): ItemProps {
    const props = super.getItemProps(entry, index);
    props.tag = "a";
    props.addCls("zorvquib-ui-Menu-item");
    return props;
  }

  /** The popup beside an entry follows the pointer, once it rests. */
  _onmouseover(event: DomEvent): void {
    const node = this.getItemNodeFromTarget(event.getTarget());
    if (!node) return;
    const entry: MenuEntry = this.items[Number(node.getAttribute("idx"))];
    this.stopLater("follow");
    this.stopLater("openAction");
    const isOpen = () => node === this._lastOpened?.popupConfig?.hostElement;
    if (isOpen()) return;
    if (entry.ax) css.addClass(node, ABOUT_TO_OPEN);
    const follow = () => {
      // A click was faster, or the pointer has only crossed the entry on its way: what is open is in use.
      if (isOpen() || this.hasPointerBeside()) {
        css.removeClass(node, ABOUT_TO_OPEN);
        return;
      }
      this.closePopup();
      if (!this.visible || !entry.pop) return;
      if (!entry.ax) this.openEntry(entry, node);
      else {
        const openAction = () => {
          css.removeClass(node, ABOUT_TO_OPEN);
          this.openEntry(entry, node);
        };
        this.later(openAction, { name: "openAction" });
      }
    };
    this.later(follow, { after: REST, name: "follow" });
  }

  /** Chooses an entry: the list selects it. */
  override _onclick(event: DomEvent): boolean | void {
    this._clickTarget = event.getTarget();
    super._onclick(event);
    event.cancel();
  }

  override _onselectionChange(event: SelectionEvent): void {
    super._onselectionChange(event);
    const { added } = event;
    const target = this._clickTarget;
    this._clickTarget = undefined;
    if (!added?.length) return;
    const index = indexOf(added[0]!);
    const entry: MenuEntry = this.items[index];
    if (entry.pop && !(entry.ax && target?.className !== ARROW)) this.openEntry(entry, this._getItemNode(index)!);
    else if (entry.pop) {
      this.stopLater("openAction");
      entry.actionFn!();
      this.closeAllMenus();
    } else if (!entry.dsbld && entry.fn(entry, this) !== false) this.closeAllMenus();
  }

  override _oncontextmenu(event: DomEvent): void {
    event.preventDefault();
  }

  /** Only for entries that have one, or whose label is cut. */
  override showTooltip(event: any, win: Window): void {
    const target = dom.eventTarget(win, event);
    const node = this.getItemNodeFromTarget(target);
    if (!node || !(this.getItemFromTarget(target)?.ttp || isCut(node))) return;
    super.showTooltip(event, win);
  }

  _onClose(): void {
    this.closePopup();
    this.onCloseMenuCallBack?.();
  }

  /** Whether the pointer is in a popup that was opened from here. */
  private hasPointerBeside(): boolean {
    for (let at = this._lastOpened; at; at = at._lastOpened) if (at.domNode?.matches(":hover")) return true;
    return false;
  }

  /** Opens what the entry describes, beside it. */
  private openEntry(entry: MenuEntry, node: HTMLElement): void {
    const config = entry.fn.call(all[entry.scope!], entry.ctxt);
    if (!config) return;
    Object.assign(config, {
      hostId: this.id,
      hostElement: node,
      includeScroll: this.includeScroll,
      supportsScroll: true,
      alignWithAnchor: true,
      isHostedWithin: false,
      maxHeight: dom.getMaxScrollHeight(),
    });
    config.setAlignment(ENUM_CORNERS.TOP_RIGHT, ENUM_CORNERS.TOP_LEFT);
    this.openPopup(config.newInstance());
  }

  /** The list's own markup of items, with an icon before the label and an arrow behind it where there is a popup. */
  private makeTemplate(entry: MenuEntry, index: number): string {
    const label = page.zorvApp?.isQuendle ? `<span class="mtxt">{@en@n}</span>` : "{@en@n}";
    const arrow = entry.pop ? `<span class="${ARROW}"></span>` : "";
    return super.getItemMarkup(entry, index).replace("{@en@n}", `<span class="micn"></span>${label}${arrow}`);
  }
}

const isCut = (node: HTMLElement): boolean => [node, ...node.querySelectorAll(".mtxt")].some(isCutOff);
