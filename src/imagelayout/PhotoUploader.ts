/** Adds photos to a document: the phone app takes and uploads them, and each one fills a row that the report keeps for it. */
import { mobileApp } from "../core/bridges";
import { mix, scriptClass } from "../core/classes";
import { desc } from "../core/locale/descriptors";
import { zorvquib } from "../core/root";
import { url } from "../core/util/url";
import { _CanSupportTransaction, inKeyOrder } from "../grid/edit/_CanSupportTransaction";
import { element, toAttributeValue } from "../grid/edit/records";
import { page } from "../host/page";
import { Vis } from "../vis/Vis";
import type { DomEvent } from "../widgets/_HasMarkup";
import { css } from "../widgets/css";
import { namedSlots } from "../widgets/namedSlots";
import { _TouchGestures } from "../widgets/touch/_TouchGestures";
import { isForMouse } from "../widgets/touch/mouseEvents";

const MOST = 10;
const CHANGE = 2;

const markupString =
  `<div id="{@id}" class="zorvquib-PhotoUploader {@cssClass}" style="position:absolute;left:{@left}px;top:{@top}px;width:{@width}px;height:{@height}px" zorvAttach:click>` +
  `<div data-slot="buttonNode" class="actionButton" style="line-height:{@height}px">{@en@n}</div>` +
  `<img data-slot="previewNode" class="preview" alt=""><div data-slot="badgeNode" class="numberBadge"><div data-slot="badgeTextNode" class="badgeText"></div></div></div>`;

/** Where the address, its companion and the mark of a photo belong. */
interface CellInfo {
  atid?: string;
  form_id?: string;
  ui?: number;
  metric_id?: string;
}

@scriptClass("zorvquib.PhotoUploader")
export class PhotoUploader extends mix(Vis, _CanSupportTransaction, _TouchGestures) {
  photoNum = 0;
  n = "";
  sid?: number;
  declare defn?: any;
  cellInfo: [CellInfo, CellInfo, CellInfo] = [{}, {}, {}];
  /** The data that the photos belong to. */
  private countedIn?: object;
  private lastPhoto = "";
  declare previewNode: HTMLImageElement;
  declare badgeTextNode: HTMLElement;
  override markupString = markupString;
  override markupSlots = namedSlots(markupString);
  override markupMethods = {
    ...Vis.prototype.markupMethods,
    onphotoNumChange(this: PhotoUploader) {
      css.toggleClass(this.domNode, "empty", !this.photoNum);
      if (this.photoNum) this.badgeTextNode.textContent = `${this.photoNum}`;
    },
  };

  override preBuildRendering(): boolean | void {
    super.preBuildRendering();
    const reader = this.getDataParser();
    const [rows, columns] = [reader.getRowTitles(), reader.getColTitles()];
    if (rows.size() < 3 && !columns.size()) return this.refuse("Incorrect grid template structure!");
    if (reader.getTotalRows() < MOST) return this.refuse(`At least ${MOST} rows required!`);
    const [first, second] = [rows.getTitle(0), rows.getTitle(1)];
    const [atid, other] = [first.getUnitId(), second.getUnitId()] as [string, string];
    const oid = columns.getTitle(0).getHeaderValues()?.[0]?.oid;
    this.cellInfo = [
      { atid, form_id: first.getFormId() as string, ui: 0 },
      { atid: other, form_id: second.getFormId() as string, ui: atid === other ? 0 : 1 },
      { metric_id: oid as string },
    ];
    // Turned, the phone shows the same document, with its photos.
    if (this.countedIn !== this.getData()) {
      this.countedIn = this.getData();
      this.photoNum = 0;
      this.lastPhoto = "";
    }
    this.n = desc(8470, "Add photo");
    return true;
  }

  private refuse(text: string): false {
    zorvquib.alert(text);
    return false;
  }

  override postBuildRendering(): boolean | void {
    if (this.lastPhoto) this.previewNode.src = this.lastPhoto;
    return super.postBuildRendering();
  }

  override setModel(model: any): void {
    this.model = this.txModel = model.docModel;
  }

  // Photos

  /** Fingers come as taps. */
  _onclick(event: DomEvent): void {
    if (isForMouse(event)) this.touchTap();
  }

  override touchTap(): void {
    if (this.photoNum >= MOST) {
      zorvquib.alert(`can upload at most ${MOST} photos`);
      return;
    }
    const app = page.zorvApp;
    const settings = {
      serverUrl: app.getConfiguration().getTaskUrlByProject(app.getCurrentProjectId()),
      descs: {
        ADD_PHOTO: this.n,
        TAKE_NEW_PHOTO: desc(8471, "Take a new photo"),
        CHOOSE_FROM_GALLERY: desc(8472, "Choose from the gallery"),
        DONE: desc(8473, "Done"),
        CANCEL: desc(221, "Cancel"),
      },
    };
    mobileApp()?.uploadPhotos(JSON.stringify(settings), `zorvquib.all["${this.id}"].photoUploaded`);
  }

  /** Called by the phone app for each photo. */
  photoUploaded(path: string, companion: unknown): void {
    mobileApp()?.setWaitScreenVisibility(false);
    const index = this.photoNum;
    // People may have picked more than there are rows for.
    if (index >= MOST) {
      zorvquib.alert(`can upload at most ${MOST} photos`);
      return;
    }
    const server = page.zorvApp.getConfiguration().getCurrentProjectWebServerUrl();
    this.lastPhoto = url.getAbsoluteURL(path, server);
    if (this.previewNode) this.previewNode.src = this.lastPhoto;
    this.dataChanged(index, {}, { v: [this.lastPhoto, companion], dv: "" });
    this.set("photoNum", index + 1);
  }

  // What the server is told

  override getKeyContext(key: number): { o: number } {
    return { o: Number(key) };
  }

  private get photos(): [row: number, address: string, companion: unknown][] {
    return inKeyOrder(this.updatedCellsMap ?? {}).map(([row, { v }]) => [row, v.v[0], v.v[1]]);
  }

  override getUpdateObject(): object {
    const [address, companion] = this.cellInfo;
    const cellOf = (rowOrdinal: number, { atid: attId, form_id: formId, ui: unitIndex }: CellInfo, value: unknown) => {
      return { rowOrdinal, attId, formId, unitIndex, newValue: toAttributeValue(value) };
    };
    const cells = this.photos.flatMap(([row, first, second]) => [
      cellOf(row, address, first),
      cellOf(row, companion, second),
      { rowOrdinal: row, colOrdinal: 0, newValue: "1" },
    ]);
    return { manipulation: CHANGE, nodeKey: this.k, sliceId: this.sid, cells, autoRefresh: false };
  }

  getUpdates(): string {
    const { photos, cellInfo, defn, k, sid = 0 } = this;
    if (!photos.length) return "";
    const [address, companion, mark] = cellInfo;
    const formXml = ({ atid, form_id }: CellInfo, ordinal: number, value: unknown) => {
      const update = element("updt", { types: 1, ordinal, value: value ?? null, dt: 9 });
      return element("cli", { ax: 1, attribute_id: atid, form_id }, update);
    };
    const rows = photos.map(([row, first, second]) => {
      const update = element("updt", { types: 2, rordinal: row, value: 1, dt: 1 });
      const marked = element("cli", { cordinal: 0, metric_id: mark.metric_id }, update);
      return formXml(address, row, first) + formXml(companion, row, second) + marked;
    });
    return element("gr", { rw_tree_type: defn?.tt, rw_node_key: k, slice_id: sid }, rows.join(""));
  }
}
