/**
 * Shows one of several panels. A panel is selected by way of the server: the stack switches when the document model has
 * set the key in the stack's definition.
 */
import { type Class, defineMixin, type Props } from "../../core/classes";
import type { ObjEvent } from "../../core/Obj";
import type { UnitNode } from "../../models/document";
import type { Update } from "../../models/service/Update";
import type { AnyDocModel } from "../../models/ViewerDocModel";
import type { _HasBuilder } from "../../widgets/_HasBuilder";
import type { Container } from "../../widgets/Container";
import { css } from "../../widgets/css";
import { hasInput } from "../../widgets/hasInput";
import { colorOf, type Formats } from "../../widgets/mixins/_Formattable";

interface Stack extends Container, Pick<InstanceType<ReturnType<typeof _HasBuilder>>, "node" | "model"> {
  k?: string;
  defn?: any;
  getFormats(): Formats | undefined;
}

/** The stack has the title of the selected panel. */
export const TTL_SRC_PANEL = 0;
/** Milliseconds until it looks again whether people have typed to the end. */
const PAUSE = 50;

export const _IsPanelStack = defineMixin(
  "zorvquib._IsPanelStack",
  <S extends Class<Stack>>(Super: S) =>
    class extends Super {
      declare k: string;
      declare model: AnyDocModel;
      declare node?: UnitNode;
      TTL_SRC_PANEL = TTL_SRC_PANEL;
      isPanelStack = true;
      /** Key of the selected panel, and its place among the panels. */
      selectedKey = "";
      selectedIdx = 0;
      prevSelectIdx?: number;
      title?: string;
      titleSrc?: number;
      /** Widgets that may still need a value, by id. */
      declare txWidgets: Record<string, { checkRequiredObjects(): boolean }>;

      override init(props?: Props): void {
        this.txWidgets = {};
        super.init(props);
        const { data, defn = {} } = this.node ?? {};
        this.defn ??= defn;
        this.titleSrc ??= this.defn.ttlSrc;
        this.defn.selKey = data?.selKey;
        this.selectedKey = data?.selKey ?? "";
        this.selectedIdx = Math.max(
          0,
          (data?.panels ?? []).findIndex(({ k }) => k === this.selectedKey),
        );
        this.defn.attachEventListener?.("selKeyChange", this.id, "followDefinition");
      }

      /** Who taps another panel and types on until it comes has the whole number, not its first half. */
      followDefinition(): void {
        const field = document.activeElement;
        const shown = this.getPanels().find(({ k }) => k === this.selectedKey);
        const isTyping = shown?.domNode?.contains(field) && hasInput(field);
        if (!isTyping) this.set("selectedKey", this.defn.selKey);
        else this.later("followDefinition", { after: PAUSE, name: "followDefinition", survivesUnrender: true });
      }

      /** What lies on the stack may have been drawn before there were panels. */
      override postBuildRendering(): boolean | void {
        const result = super.postBuildRendering();
        this.tellGround(this.getSelectedPanel());
        return result;
      }

      override addChildren(given: any, position?: number, silent?: boolean): any {
        for (const panel of Array.isArray(given) ? given : given ? [given] : []) this.preparePanel(panel);
        return super.addChildren(given, position, silent);
      }

      /** Only the panel that is about to be seen is refreshed now. */
      override refresh(): void {
        const { defn } = this;
        const shown = defn.newSelKey ?? this.selectedKey;
        delete defn.newSelKey;
        if (!this.hasRendered) return;
        for (const panel of this.getPanels()) {
          if (panel.k === shown) panel.refresh();
          else panel._delayRefresh = true;
        }
      }

      override unrender(keepDom?: boolean): void {
        delete this.defn?.newSelKey;
        super.unrender(keepDom);
      }

      // Selection

      selectPanel(key: string, hasLoader?: boolean, skipServerCall?: boolean): void {
        const service = this.model.getDataService()!;
        const update = service.newUpdateWithoutCmd();
        this.selectPanelDeferred(update, key, hasLoader, skipServerCall);
        if (!update.actions.length) {
          this.endSelection(key);
          return;
        }
        service.addSuppressData(update.extras);
        update.submit();
      }

      /** Adds the selection to an update that goes out later. */
      selectPanelDeferred(update: Update, key: string, hasLoader?: boolean, skipServerCall?: boolean): void {
        const { lastChosen = key } = this.defn;
        if (key === this.selectedKey && key === lastChosen) return;
        const { length } = update.actions;
        const instance = this.node?.data.wid;
        this.model.selectPanelDeferred(update, this.k, key, instance, hasLoader, skipServerCall);
        if (update.actions.length === length) return;
        this.showWait(key, true);
        update.add([], { complete: () => this.endSelection(key) });
      }

      /** The phone app shows no wait for a panel: a ring turns in an empty one, and numbers of an earlier choice pale. */
      showWait(key: string, isOn: boolean): void {
        const { domNode, defn } = this.getPanels().find(({ k }) => k === key) ?? {};
        css.toggleClass(domNode, "waiting", isOn && (!defn?.l || !!defn.dirtyKeys));
      }

      /** The request for that panel is over. When it was in vain, refreshing goes on with the panel that is selected. */
      endSelection(key: string): void {
        const { defn } = this;
        this.showWait(key, false);
        if (this.destroyed || key === defn.selKey || (defn.lastChosen ?? key) !== key) return;
        delete defn.newSelKey;
        this.onSelectionFailed();
      }

      onSelectionFailed(): void {}

      _onselectedKeyChange({ value, valueWas }: ObjEvent): { on: any; off: any } {
        const panels = this.getPanels();
        const [on, off] = [value, valueWas].map((key) => panels.find(({ k }) => k === key));
        if (off) this.showPanel(off, false);
        if (on) {
          this.showPanel(on, true);
          // What the server has changed since the panel was last seen.
          if (on._delayRefresh && !on.defn?.dirtyKeys) on.refresh();
          on._delayRefresh = false;
        }
        if (on && Number(this.titleSrc) === TTL_SRC_PANEL && this.title !== undefined) {
          const title = on.defn?.ttl ?? on.title ?? "";
          this.defn.ttl = title;
          this.set("title", title);
        }
        this.prevSelectIdx = panels.indexOf(off);
        this.set("selectedIdx", Math.max(0, panels.indexOf(on)));
        this.tellGround(on, off);
        this.raiseEvent({ name: "panelSelected", key: on?.k });
        return { on, off };
      }

      /** What lies on the stack is seen on the panel's colour. */
      private tellGround(panel: any, former?: any): void {
        const [color, before] = [panel, former].map((one) => colorOf(one?.getFormats?.()));
        if (color !== before) this.parent?.followCard?.(this);
      }

      showPanel(panel: any, isSelected: boolean): void {
        panel.set("visible", isSelected);
        panel.set("selected", isSelected);
      }

      /** For the buttons that go on and back, or to the panel at that index. */
      switchToPanel(delta: number, index?: number): void {
        const before = this.selectedIdx;
        if (index !== undefined) this.set("selectedIdx", index);
        else this.updateSelectedIdx(delta);
        const panel = this.getSelectedPanel();
        if (panel) this.selectPanel(panel.k);
        else this.set("selectedIdx", before);
      }

      updateSelectedIdx(_delta: number): void {}

      getSelectedPanel(): any {
        return this.getPanels()[this.selectedIdx];
      }

      getPanels(): any[] {
        return (this.children ?? []).filter(({ k }) => k);
      }

      // Data that is out of date

      /** All panels, or those that are not selected. */
      setDirtyChildren(all?: boolean): void {
        // The page may be ahead of the server, or behind.
        const { selKey = this.selectedKey } = this.node?.data ?? {};
        for (const panel of this.getPanels()) {
          if (all || panel.k !== selKey) panel.addDirtyKey(panel.k);
          else panel.removeDirtyKey(panel.k);
        }
      }

      clearDirtyChild(key: string): void {
        this.getPanels()
          .find(({ k }) => k === key)
          ?.removeDirtyKey(key);
      }

      checkRequiredObjects(): boolean {
        return Object.values(this.txWidgets).every((widget) => widget.checkRequiredObjects());
      }

      /** Without a frame there is no button for it: each choice counts at once. */
      isAutoApply(): boolean {
        return !!this.defn.cas || !this.parent?.buttonbar;
      }

      private preparePanel(panel: any): void {
        if (!panel?.k) return;
        panel.visible = panel.selected = panel.k === this.selectedKey;
        const overflow = this.getFormats()?.["overflow"];
        if (overflow === undefined) return;
        const formats = panel.getFormats?.() ?? panel.createEmptyFormats?.();
        if (formats) formats.overflow = overflow;
      }
    },
);
