/** What the editor of a heat map holds: a panel of settings, and one that brings deleted entities back. */

import { type Config, configure, type Props } from "../../core/classes";
import { plainPixel } from "../../core/density";
import { localeText } from "../../core/locale/descriptors";
import { all } from "../../core/registry";
import { Button } from "../../widgets/Button";
import { Box } from "../../widgets/boxes";
import { Label } from "../../widgets/Label";
import { restoreEntity } from "../data/deletedItems";
import { HeatMapEntity } from "../data/HeatMapEntity";
import { flash, workLit } from "../touch/VisHeatMapAnimation";
import type { HeatMapWithEditor } from "./_HasHeatMapEditor";
import { VisHeatMapPopup, VisHeatMapPopupPanel } from "./VisHeatMapPopup";
import { VisHeatMapTree } from "./VisHeatMapTree";
import { SelectionStatus, type VisHeatMapTreeItem } from "./VisHeatMapTreeItem";

/** Milliseconds in which the tapped button is seen to light up. */
const CLOSING_DELAY = 100;
/** Milliseconds after which the map knows which groups still hold deleted leaves. */
const RESTORING_DELAY = 50;
/** The buttons below the list: their share of the panel's height, and the pixels that a finger needs. */
const BAR_SHARE = 0.11;
const LEAST_BAR = 40 * plainPixel();

const panel = (title: string, children: Props[], naviAction?: () => void) =>
  configure(VisHeatMapPopupPanel, { title, children, naviAction });

export function editorConfiguration(map: HeatMapWithEditor, anchor: HTMLElement): Props {
  const { EditorDialogWidth, DeletedListHeight } = map.LayoutProperties;
  const placing = { title: "Heat Map", anchor, anchorOrientation: "h" };
  const members: Config<VisHeatMapPopup> = {
    id: `${map.id}-editor`,
    owner: map,
    width: `${EditorDialogWidth}px`,
    contentMaxHeight: DeletedListHeight,
    defaultIndex: map.props.navigatingIndex,
    panels: [settingsPanel(map), deletedItemsPanel(map)],
    onClose() {
      map.editorDialog = undefined;
    },
  };
  return configure(VisHeatMapPopup, members, placing);
}

// Settings

function settingsPanel(map: HeatMapWithEditor): Props {
  const heading = (text: string): Props => configure(Label, { cssClass: "heatmap-gray-label", text });
  const tree = (items: object[], more: Config<VisHeatMapTree>) =>
    configure(VisHeatMapTree, { cssClass: "simple-tree", items, ...more });
  const refreshRow = (n: string, isSaved: boolean) => ({ n, buttonNodeWidget: refreshButton(map, isSaved) });
  const refreshRows = [
    refreshRow(localeText("HEATMAP_RTSC", 10082, "Refresh to saved configuration"), true),
    refreshRow(localeText("HEATMAP_RTDC", 10083, "Refresh to default configuration"), false),
  ];
  const deleteRow = {
    n: localeText("HEATMAP_ENABLE_DELETED_BUTTON", 10085, "Enable Delete"),
    itemFunction: () => map.toggleDeleteButton(),
  };
  const { YES, NO } = SelectionStatus;
  return panel(localeText("SETTINGS", 7831, "Settings"), [
    heading(localeText("REFRESH_ALL_CAPITAL", 10378, "REFRESH")),
    tree(refreshRows, { isSelectable: false, buttonNodeCss: "" }),
    heading(localeText("DELETE_ALL_CAPITAL", 10380, "DELETE")),
    tree([deleteRow], { defaultSelectionStatus: map.props.delButtonEnabled ? YES : NO }),
  ]);
}

function refreshButton(map: HeatMapWithEditor, isSaved: boolean): Props {
  return configure(Button, {
    cssClass: "heatmap-apply-button",
    text: localeText("CAPITAL_APPLY", 10379, "APPLY"),
    onclick() {
      map.isUsingSavedColorTheme = isSaved;
      map.isUsingDefaultColorTheme = !isSaved;
      map.hideInfoBox();
      map.hideLegendTooltip();
      if (map.scaleFactor !== 1) map.resetZoom();
      workLit(map, this.domNode!, (done) => {
        if (isSaved) map.useSavedColorTheme(done);
        else map.useDefaultColorTheme(done);
        const tree = deletedItemsTree(map);
        if (tree) tree.needRefresh = true;
      });
    },
  });
}

// Deleted items

const treeId = ({ id }: HeatMapWithEditor) => `${id}-deleteTree`;
/** Absent until its panel is first shown. */
const deletedItemsTree = (map: HeatMapWithEditor): VisHeatMapTree | undefined => all[treeId(map)];

function deletedItemsPanel(map: HeatMapWithEditor): Props {
  const height = map.LayoutProperties.DeletedListHeight;
  const barHeight = Math.max(Math.trunc(height * BAR_SHARE), LEAST_BAR);
  const title = localeText("DELETED_ITEMS", 10081, "Deleted Items");
  const tree = configure(VisHeatMapTree, {
    id: treeId(map),
    owner: map,
    dataProvider: map.root,
    itemDisplayField: "label",
    itemChildrenField: "entityChildren",
    itemIncludeFunction: ({ deleted, hasChildDeleted }: HeatMapEntity) => deleted || hasChildDeleted,
    showRoot: true,
    rootText: localeText(
      "PLEASE_SELECT_ELEMENTS_YOU_WANT_TO_RESTORE",
      10084,
      "Please select elements that you want to restore",
    ),
    // The phone app has no sentence for it, but it knows the title in every language.
    emptyText: `${title}: 0`,
    heightLimit: height - barHeight,
    showIndicators: true,
    showScrollbars: true,
    apply(callback) {
      restoreTicked(map, this, callback);
    },
  });
  const bar = configure(Box, {
    cssClass: "heatmap-tree-buttons",
    cssDisplay: "flex",
    cssText: `height:${barHeight}px`,
    children: [cancelButton(map), restoreButton(map)],
  });
  return panel(title, [configure(Box, { cssClass: "heatmap-deleted-items", children: [tree] }), bar], () =>
    deletedItemsTree(map)?.refresh(),
  );
}

function cancelButton(map: HeatMapWithEditor): Props {
  return configure(Button, {
    cssClass: "heatmap-tree-button",
    cssDisplay: "flex",
    text: localeText("IG_CANCEL_BUTTON_TEXT", 221, "Cancel"),
    onclick() {
      flash(this.domNode!);
      map.editorDialog?.later("close", { after: CLOSING_DELAY });
    },
  });
}

/** It can be used while something is ticked. */
function restoreButton(map: HeatMapWithEditor): Props {
  return configure(Button, {
    cssClass: "heatmap-tree-button",
    cssDisplay: "flex",
    text: localeText("HEATMAP_APPLY_BUTTON", 134, "Apply"),
    onRender() {
      deletedItemsTree(map)!.register({ notify: (hasTicks) => this.set("enabled", hasTicks) });
    },
    onclick() {
      map.hideInfoBox();
      workLit(this, this.domNode!, (done) => deletedItemsTree(map)!.apply!(done));
    },
  });
}

function restoreTicked(map: HeatMapWithEditor, tree: VisHeatMapTree, callback?: () => void): void {
  const visit = ({ selectionStatus, entity, childTree }: VisHeatMapTreeItem) => {
    if (selectionStatus === SelectionStatus.YES) {
      // Deleted again, it should not come back ticked.
      entity.isSelected = undefined;
      if (entity instanceof HeatMapEntity && entity.deleted) restoreEntity(map.props.deletedList, entity);
    }
    childTree.forEach(visit);
  };
  visit(tree);
  map.refreshWidget();
  tree.later(
    () => {
      tree.needRefresh = true;
      tree.refresh();
      callback?.();
    },
    { after: RESTORING_DELAY },
  );
}
