/** A dialog to choose one object from the server's folders. */
import { configure, type Props, scriptClass } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { Editor } from "../../ui/dialogs/Editor";
import { Button } from "../../widgets/Button";
import { HBox } from "../../widgets/boxes";
import { ObjectBrowser } from "./ObjectBrowser";
import type { ObjectItem } from "./objects";

/**
 * Joined with SUPPORTED for the browser's list, so folders can be walked through. As it is not in
 * SUPPORTED, a folder does not count as a choice by default.
 */
const FOLDER = 8;
/** Custom groups, metrics, attributes and consolidations. */
const SUPPORTED = [257, 1024, 3072, 12032];

/**
 * Made for each picker, because the buttons' handlers hold on to it. The OK button lies in the
 * HBox, so its binding climbs two parents to reach the picker's `item`.
 */
const newParts = (picker: ObjectPicker): Props[] => [
  configure(
    ObjectBrowser,
    {
      alias: "ob",
      closeable: false,
      browsableTypes: [FOLDER, ...SUPPORTED].join(),
      closeOnSelect: false,
      showCompletePath: false,
      searchVisible: false,
      scrollableIncFetch: true,
    },
    {
      bindings: {
        rootFolderID: "this.parent.rootFolderID",
        rootFolderType: "this.parent.rootFolderType",
        folderLinksContextId: "this.parent.folderLinksContextId",
      },
    },
  ),
  configure(HBox, {
    alias: "btnHBox",
    slot: "buttonNode",
    cssClass: "zorvquib-Editor-buttonBar",
    children: [
      Button.newWebButton(desc(1442, "OK"), () => picker.confirm(), true, {
        alias: "okButton",
        bindings: { enabled: "!!this.parent.parent.item" },
      }),
      Button.newWebButton(desc(2399, "Cancel"), () => picker.cancel()),
    ],
  }),
];

@scriptClass("zorvquib.qx.ui.editors.ObjectPicker")
export class ObjectPicker extends Editor {
  override cssClass = "zorvquib-qx-ObjectPicker";
  override zIndex: number | string = 9;
  /** Where the browser begins. */
  rootFolderID?: string;
  rootFolderType?: number | string;
  folderLinksContextId: number | string = 4;
  /** Types or subtypes that can be chosen. */
  supportedTypes: ReadonlySet<number> = new Set(SUPPORTED);
  /** What is chosen so far. */
  item?: ObjectItem;
  OKFn?: (item: ObjectItem) => unknown;
  ob!: ObjectBrowser;

  override postApplyProperties(): void {
    super.postApplyProperties?.();
    this.title ||= desc(11496, "Select Object");
    // Children and a title that were configured beforehand win over these defaults. Other children
    // must still bring a part with the alias "ob", since the methods below use it.
    this.children ??= newParts(this);
  }

  override preBuildRendering(): boolean | void {
    // A pair of scope and method name, set before the inherited step runs.
    this.ob.onSelectCB = [this, "onOBSelect"];
    return super.preBuildRendering();
  }

  override postBuildRendering(): boolean | void {
    const result = super.postBuildRendering();
    this.browse();
    return result;
  }

  /** Begins at the first folder again. What was chosen may be of a type that is no longer wanted. */
  browse(): void {
    // `supportedTypes` may have been replaced since the last choice, so the old item is tested
    // again.
    if (this.item && !this.isSupported(this.item)) this.set("item", undefined);
    this.ob.browse();
  }

  onOBSelect(item: ObjectItem): void {
    // Choosing something unsupported also drops the earlier choice. It goes through `set` so that
    // the OK button's binding follows.
    this.set("item", this.isSupported(item) ? item : undefined);
  }

  confirm(): void {
    // Taken first, as the dialog closes before `OKFn` runs and the choice is cleared last.
    const { item } = this;
    this.close({ item });
    if (item) this.OKFn?.(item);
    this.set("item", undefined);
  }

  cancel(): void {
    this.close();
    this.set("item", undefined);
  }

  private isSupported({ t, st }: ObjectItem): boolean {
    // One match is enough: an item with `t` 1 and `st` 257 passes by its subtype. `Number` lets
    // "257" match as well, and a missing subtype becomes NaN, which is not in the default set.
    return [t, st].some((type) => this.supportedTypes.has(Number(type)));
  }
}
