import { type Class, defineMixin, type Mixed } from "../../core/classes";
import { page } from "../../host/page";
import { applyConfiguration } from "../data/configurations";
import type { HeatMapInfoBox } from "../touch/_HasHeatMapInfoBox";
import type { HeatMapZoom } from "../touch/_HasHeatMapZoom";
import type { VisHeatMapBase } from "../VisHeatMapBase";
import { editorConfiguration } from "./editorConfiguration";
import type { VisHeatMapPopup } from "./VisHeatMapPopup";
import "./VisHeatMapTree";

type Editable = VisHeatMapBase & HeatMapInfoBox & HeatMapZoom;

/** The editor, and what the user changes in it. */
export const _HasHeatMapEditor = defineMixin(
  "zorvquib._HasHeatMapEditor",
  <S extends Class<Editable>>(Super: S) =>
    class extends Super {
      /** The open editor. */
      editorDialog?: VisHeatMapPopup;

      /** An editor that stayed open would lie over whatever comes next. It comes back with the map. */
      override unrender(keepDom?: boolean): void {
        if (this.props) this.props.isEditing = !!this.editorDialog;
        this.editorDialog?.destroy();
        super.unrender(keepDom);
      }

      override afterRender(): void {
        super.afterRender();
        if (!this.props?.isEditing || this.error) return;
        this.props.isEditing = false;
        this.popupEditor(this.editorButton);
      }

      popupEditor(button: HTMLElement): void {
        if (this.editorDialog) return;
        this.hideInfoBox();
        this.editorDialog = this.showEditor(editorConfiguration(this, button));
      }

      showEditor(config: object): VisHeatMapPopup {
        return page.zorvApp.showDialog(config, "HeatMapEditor");
      }

      override onorientationChange(): void {
        super.onorientationChange();
        this.editorDialog?.center();
      }

      /** Goes back to the configuration that the report was saved with. */
      useSavedColorTheme(callback?: () => void): void {
        if (applyConfiguration(this, true)) this.refreshWidget();
        callback?.();
      }

      /** Goes to the default colours, without any deletions. */
      useDefaultColorTheme(callback?: () => void): void {
        if (applyConfiguration(this, false)) this.refreshWidget();
        callback?.();
      }

      /** Whether the info box offers to delete. */
      toggleDeleteButton(): void {
        if (!this.infoBox) return;
        const isEnabled = !this.props.delButtonEnabled;
        this.props.delButtonEnabled = isEnabled;
        this.deleteButton.style.display = isEnabled ? "block" : "none";
      }
    },
);

export type HeatMapWithEditor = Editable & Mixed<typeof _HasHeatMapEditor>;
