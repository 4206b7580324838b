/** Chooses the attribute that a link leads to, from a list under the names of its datasets. */
import { type Props, scriptClass } from "../../core/classes";
import { string } from "../../core/util/string";
import type { ItemProps } from "../../ui/lists/_IsList";
import { SearchablePulldown } from "../../ui/pulldowns/SearchablePulldown";
import { css } from "../../widgets/css";
import { type Group, getNewGroups, type TargetEntry } from "./linkTargets";
import { nameTooltip } from "./nameTooltip";

/** Style class of what stands in place of a target. */
const NONE = "nvo";

const isHidden = (group: Group | undefined, closed: ReadonlySet<Group>): boolean =>
  !!group && (closed.has(group) || isHidden(group.parent, closed));

/** Tells which attribute it is. Tables are no datasets. */
const entryTooltip = (node: HTMLElement, { tt, v }: TargetEntry) =>
  nameTooltip(node, tt, v?.group.parent ? "" : v?.group.n);

@scriptClass("zorvquib.qx.ui.editors.TargetPulldown")
export class TargetPulldown extends SearchablePulldown {
  override cssClass = "zorvquib-linkToAtt";
  override allowCustomText = true;
  override isHostedWithin = false;
  override useRichTooltip = true;
  /** Groups whose attributes are hidden until the list closes. */
  _closed!: Set<Group>;

  override init(props?: Props): void {
    this._closed = new Set();
    super.init(props);
  }

  override getPopupListConfig(): Props {
    const config = super.getPopupListConfig();
    const { getItemProps } = config;
    config.cssClass += " zorvquib-linkTargets";
    config.getItemProps = function (this: any, entry: TargetEntry, index: number): ItemProps {
      const props: ItemProps = getItemProps.call(this, entry, index);
      const closed: ReadonlySet<Group> = this.parent._closed;
      const heads = getNewGroups(entry, this.items[index - 1]).map((group) => {
        if (isHidden(group.parent, closed)) return "";
        const arrow = closed.has(group) ? "arrow-r" : "arrow-b";
        const name = string.toMarkup(group.n);
        return `<div class="lv${group.level} dim" lv="${group.level}"><i class="${arrow}"></i>${name}</div>`;
      });
      const { v } = entry;
      const sign = v?.da ? "derived-attr" : "attr";
      const line = v ? `<div class="lv${v.group.level + 1} ${sign}">${props.markup}</div>` : props.markup;
      props.markup = heads.join("") + (isHidden(v?.group, closed) ? "" : line);
      props.addCls(v ? "target" : NONE);
      return props;
    };
    config.showTooltipForLargeText = false;
    config.updateTooltipConfig = function (this: any, { target }: { target: Element }) {
      const node = target.closest<HTMLElement>("[class^=lv]");
      if (!node || this.parent.isSearching) this.richTooltip = null;
      else if (node.matches(".dim")) this.richTooltip = nameTooltip(node, node.textContent!);
      else this.richTooltip = entryTooltip(node, this.getItemFromTarget(node));
    };
    config.preclick = function (this: any, event: any) {
      const head = event.getTarget().closest?.(".dim");
      if (!head) return true;
      // A press on a group opens or closes it, and chooses nothing.
      const entry: TargetEntry = this.getItemFromTarget(head);
      this.parent.toggleGroup(entry, Number(head.getAttribute("lv")));
      event.cancel();
      return false;
    };
    return config;
  }

  toggleGroup(entry: TargetEntry, level: number): void {
    let group = entry.v?.group;
    while (group && group.level !== level) group = group.parent;
    if (!group) return;
    if (!this._closed.delete(group)) this._closed.add(group);
    this.list.follow((list) => list.refresh());
  }

  /** What is chosen, if it is a target. */
  getTarget(): TargetEntry["v"] {
    return this.getSelectedItem()?.v;
  }

  override showChoice(): void {
    super.showChoice();
    const { selectedNode } = this;
    css.toggleClass(selectedNode, NONE, !this.getTarget());
  }

  /** Nothing covers what people type, or what the server says against the choice. */
  override updateTooltipConfig(): void {
    const node = this.selectedNode!;
    const isCalm = !this.isEditing && !node.matches(".zorvquib-Warning");
    this.richTooltip = isCalm && this.getTarget() ? entryTooltip(node, this.getSelectedItem()) : null;
  }

  /** The text that asks for a choice is no text to search for. */
  override _onPopupWidgetOpened(): void {
    this.hideTooltip();
    if (!this.getTarget()) {
      this.text = "";
      this.selectedNode!.textContent = "";
    }
    super._onPopupWidgetOpened();
  }

  override _onPopupWidgetClosed(): void {
    super._onPopupWidgetClosed();
    this._closed.clear();
    if (this.getTarget()) return;
    this.text = "";
    this.showChoice();
  }
}
