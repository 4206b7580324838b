/** Adds photos to a document: the phone app takes and uploads them, and each one fills a row that the report keeps for it. */
import { isOffline, mobileApp } from "../core/bridges";
import { mix, type Props, scriptClass } from "../core/classes";
import { desc } from "../core/locale/descriptors";
import { all, registry } from "../core/registry";
import { zorvquib } from "../core/root";
import { string } from "../core/util/string";
import { url } from "../core/util/url";
import { _CanSupportTransaction } from "../grid/edit/_CanSupportTransaction";
import { element, toAttributeValue } from "../grid/edit/records";
import { ask } from "../host/ask";
import { page } from "../host/page";
import { projectOf } from "../host/project";
import type { DocModel } from "../models/DocModel";
import type { Edit, EditRecord } from "../models/doc/edits";
import type { GridData } from "../models/gridData";
import { Vis } from "../vis/Vis";
import type { DomEvent } from "../widgets/_HasMarkup";
import { css } from "../widgets/css";
import { namedSlots } from "../widgets/namedSlots";
import { _TouchGestures } from "../widgets/touch/_TouchGestures";
import { isForMouse } from "../widgets/touch/mouseEvents";
import {
  askedFor,
  keepSubmitted,
  type Photo,
  photosLeftBehind,
  submittedPhotos,
  type TakenPhotos,
  takenPhotosOf,
} from "./takenPhotos";

const MOST = 10;
const CHANGE = 2;
/** What the metric says of a row with a photo. */
const MARKED = 1;

const markupString =
  `<div id="{@id}" class="zorvquib-PhotoUploader {@cssClass}" style="position:absolute;left:{@left}px;top:{@top}px;width:{@width}px;height:{@height}px" zorvAttach:click>` +
  `<div data-slot="buttonNode" class="actionButton" style="line-height:{@height}px">{@en@n}</div>` +
  `<img data-slot="previewNode" class="preview" alt=""><div data-slot="badgeNode" class="numberBadge"><div data-slot="badgeTextNode" class="badgeText"></div></div></div>`;

const hideWaitScreen = (): void => void mobileApp()?.setWaitScreenVisibility(false);

const toAddress = (path: string, project: string): string =>
  url.getAbsoluteURL(path, page.zorvApp.getConfiguration().getWebServerUrlByProject(project));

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
  declare k: string;
  sid?: number;
  declare defn?: any;
  cellInfo?: [CellInfo, CellInfo, CellInfo];
  /** What this uploader has added since the last transaction. */
  declare private added: Photo[];
  private heldPhotos?: TakenPhotos;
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

  override init(props?: Props): void {
    this.added = [];
    // The document was fetched anew: photos that are on their way come here again.
    const substitute = props?.id && all[props.id];
    if (substitute?.isSubstitute) registry.remove(substitute);
    super.init(props);
  }

  override destroy(keepDom?: boolean): void {
    if (this.destroyed) return;
    const { id, opening, txModel } = this;
    // It isn't the uploader's to end.
    if (this.model === txModel) this.model = undefined;
    super.destroy(keepDom);
    if (askedFor[id]) registry.add(newSubstitute(this, opening));
  }

  override preBuildRendering(): boolean | void {
    super.preBuildRendering();
    const reader = this.getDataParser();
    const [rows, columns] = [reader.getRowTitles(), reader.getColTitles()];
    if (rows.size() < 3 && !columns.size()) return this.refuse("Incorrect grid template structure!");
    if (reader.getTotalRows() < MOST) return this.refuse(`At least ${MOST} rows required!`);
    this.cellInfo = this.findCells();
    const { taken } = this;
    // A transaction that has ended makes room, unless the rows go on showing its photos.
    taken.photos = taken.waiting;
    this.noteEarlier();
    this.photoNum = taken.count;
    this.n = desc(8470, "Add photo");
    return true;
  }

  private refuse(text: string): false {
    zorvquib.alert(text);
    return false;
  }

  override postBuildRendering(): boolean | void {
    const last = this.taken.photos.at(-1);
    if (last) this.previewNode.src = last.address;
    return super.postBuildRendering();
  }

  override afterRender(): void {
    super.afterRender();
    this.registerTxWidget();
    this.enterLate();
    this.offerPhotosLeftBehind();
  }

  /** A frame talks to the document, whatever rows show in it. */
  override getDocModel(): DocModel | undefined {
    return this.txModel as DocModel | undefined;
  }

  override setModel(model: any): void {
    this.addDisposable(model);
    this.model = this.txModel = model.docModel;
  }

  override takeData(data: GridData): void {
    super.takeData(data);
    // People may have chosen something else.
    this.heldPhotos = undefined;
    this.sid = data["sid"];
  }

  // Photos

  /** Whatever people can choose has rows of its own, with the same numbers. */
  private get unit(): string {
    const { controller, k, sid, node, txModel } = this;
    const choice = txModel?.nameChoice?.(k, node?.defn?._lkz);
    return [controller?.pid, controller?.did, k, sid, ...(choice ? [choice] : [])].join();
  }

  private get opening(): string {
    return this.txModel?.id ?? this.id;
  }

  private get taken(): TakenPhotos {
    return (this.heldPhotos ??= takenPhotosOf(this.unit, this.opening));
  }

  private addressIn(row: number): string {
    return string.decodeHtmlString(this.getDataParser().getRowHeaders(row).getHeader(0)?.getName() ?? "");
  }

  /**
   * Photos that came with the document keep their rows: those of a transaction that waits, and those submitted earlier as
   * long as they leave a row to others.
   */
  private noteEarlier(): void {
    const isWaiting = !!this.txModel?.txrcd;
    const reader = this.getDataParser();
    const earlier: [row: number, address: string][] = [];
    for (let row = 0; row < MOST; row++) {
      const mark = reader.getMetricValue(row, 0);
      if (Number(mark.getRawValue() ?? mark.getValue()) !== MARKED) continue;
      const address = this.addressIn(row);
      if (address || isWaiting) earlier.push([row, address]);
    }
    if (isWaiting || earlier.length < MOST) for (const [row, address] of earlier) this.taken.note(row, address);
    this.noteSubmitted();
  }

  /**
   * Without a network, and until what waited has been sent and the document has come anew, the rows may lack a submission. So do
   * those of a layout in whose place another one was on show.
   */
  private noteSubmitted(): void {
    const { unit } = this.taken;
    const photos = submittedPhotos(unit);
    if (!photos.length) return;
    const board = page.zorvApp.getTransactionNotificationController?.();
    const { did, pid, isBehind } = this.controller ?? {};
    const layout = this.txModel?.getLayoutDefn?.(this.node?.defn?._lkz);
    // The one on show has got its rows with the answer, and may be outdated for others.
    const wasHidden = layout?.isOutdated && layout !== this.txModel!.getCurrentLayoutDef!();
    const mayLack = isBehind || isOffline() || wasHidden || board?.hasTransactionQueue(did, pid);
    if (mayLack) for (const [row, address] of photos) this.taken.note(row, address);
    else {
      const shown = photos.filter(([row, address]) => this.addressIn(row) === address);
      if (shown.length < photos.length) keepSubmitted(unit, shown);
    }
  }

  /** Fingers come as taps. */
  _onclick(event: DomEvent): void {
    if (isForMouse(event)) this.touchTap();
  }

  override touchTap(): void {
    if (this.photoNum >= MOST) {
      zorvquib.alert(`can upload at most ${MOST} photos`);
      return;
    }
    const settings = {
      serverUrl: page.zorvApp.getConfiguration().getTaskUrlByProject(projectOf(this)),
      descs: {
        ADD_PHOTO: this.n,
        TAKE_NEW_PHOTO: desc(8471, "Take a new photo"),
        CHOOSE_FROM_GALLERY: desc(8472, "Choose from the gallery"),
        DONE: desc(8473, "Done"),
        CANCEL: desc(221, "Cancel"),
      },
    };
    askedFor[this.id] = this.unit;
    mobileApp()?.uploadPhotos(JSON.stringify(settings), `zorvquib.all["${this.id}"].photoUploaded`);
  }

  /** Called by the phone app for each photo. */
  photoUploaded(path: string, companion: unknown): void {
    hideWaitScreen();
    const address = toAddress(path, projectOf(this));
    const { id, unit, opening } = this;
    const asked = askedFor[id] ?? unit;
    if (asked === unit) {
      this.addPhoto(address, companion);
      return;
    }
    takenPhotosOf(asked, opening).add(address, companion);
    zorvquib.alert(
      "Something else was chosen before this photo came. It is added when you return to what it was taken for.",
    );
  }

  addPhoto(address: string, companion: unknown): void {
    const { taken } = this;
    // People may have picked more than there are rows for.
    if (taken.count >= MOST) {
      zorvquib.alert(`can upload at most ${MOST} photos`);
      return;
    }
    // A document that was fetched anew may not have rendered its uploader yet.
    if (!this.updated) this.update();
    this.cellInfo ??= this.findCells();
    this.noteEarlier();
    this.enter(taken.add(address, companion));
  }

  private enter(photo: Photo): void {
    const { row, address, companion } = photo;
    this.added.push(photo);
    if (this.previewNode) this.previewNode.src = address;
    this.dataChanged(row, {}, { v: [address, companion], dv: "Photo" });
    photo.edit = this.updatedCellsMap![row];
    this.set("photoNum", this.taken.count);
  }

  /** Those that came when something else was chosen, or about to be: the document doesn't know them. */
  private enterLate(): void {
    const { taken, txModel } = this;
    const isKnown = ({ edit }: Photo) => !!edit && (edit.hasArrived || txModel?.isOpen?.(this, edit.update!) !== false);
    // The server may have got them by a request that people have stopped: they stay in their rows.
    const hasRow = ({ row, address }: Photo) => this.addressIn(row) === address;
    const unknown = taken.waiting.filter((photo) => !isKnown(photo));
    for (const photo of unknown.filter(hasRow)) this.enter(photo);
    const late = unknown.filter((photo) => !hasRow(photo));
    taken.photos = taken.photos.filter((photo) => !late.includes(photo));
    for (const { address, companion } of late) this.addPhoto(address, companion);
  }

  /** People decide: the document may be about something else this time. */
  private offerPhotosLeftBehind(): void {
    const left = this.controller?.did ? photosLeftBehind(this.unit) : [];
    const { taken } = this;
    if (!left.length || (taken.question && !taken.question.destroyed)) return;
    const settle = () => {
      for (const photo of left) photo.isSettled = true;
    };
    const [photos, them] = left.length === 1 ? ["A photo was", "it"] : [`${left.length} photos were`, "them"];
    taken.question = ask({
      name: "photos",
      title: this.defn?.ttl || this.n,
      text: `${photos} not submitted before this document was closed. Add ${them} again?`,
      confirmText: this.n,
      cancelText: desc(8233, "Discard changes"),
      onConfirm: () => {
        // The phone may have been turned meanwhile.
        const uploader: PhotoUploader | undefined = all[this.id];
        if (!uploader) return;
        settle();
        for (const { address, companion } of left) uploader.addPhoto(address, companion);
      },
      onCancel: settle,
    });
  }

  // What the server is told

  /** Where the photos belong among the titles of the data. */
  private findCells(): [CellInfo, CellInfo, CellInfo] {
    const reader = this.getDataParser();
    const rows = reader.getRowTitles();
    const [first, second] = [rows.getTitle(0), rows.getTitle(1)];
    const [atid, other] = [first.getUnitId(), second.getUnitId()] as [string, string];
    return [
      { atid, form_id: first.getFormId() as string, ui: 0 },
      { atid: other, form_id: second.getFormId() as string, ui: atid === other ? 0 : 1 },
      { metric_id: reader.getColTitles().getTitle(0).getHeaderValues()?.[0]?.oid as string },
    ];
  }

  /** Nothing can be missing: a document may be submitted without photos. */
  checkRequiredObjects(): boolean {
    return true;
  }

  /** The document's edits were submitted or discarded, but for those that still wait. */
  transactionEnded(isSubmitted?: boolean): void {
    const held = Object.values(this.updatedCellsMap ?? {});
    for (const photo of this.added) {
      const { unit, row, address, edit } = photo;
      photo.isSettled = !held.includes(edit!) && (!isSubmitted || !!edit!.hasArrived);
      if (isSubmitted && photo.isSettled) keepSubmitted(unit, [...submittedPhotos(unit), [row, address]]);
    }
    this.added = this.added.filter(({ isSettled }) => !isSettled);
  }

  /** Never the key of a new photo: one that was taken for something else may still wait under its place. */
  override placeOf(row: number): string {
    return `photo ${row}`;
  }

  override getKeyContext(key: number): { o: number } {
    return { o: Number(key) };
  }

  private readPhotos(edits?: readonly Edit[]): [row: number, address: string, companion: unknown][] {
    const own = edits ?? Object.values(this.updatedCellsMap ?? {}).filter(({ isAway }) => !isAway);
    return this.getUpdatedValues(own).map(({ o, v }) => [o, v[0], v[1]]);
  }

  override getUpdateObject(): EditRecord {
    const [address, companion] = this.cellInfo!;
    const cellOf = (rowOrdinal: number, { atid: attId, form_id: formId, ui: unitIndex }: CellInfo, value: unknown) => {
      return { rowOrdinal, attId, formId, unitIndex, newValue: toAttributeValue(value) };
    };
    const cells = this.readPhotos().flatMap(([row, first, second]) => [
      cellOf(row, address, first),
      cellOf(row, companion, second),
      { rowOrdinal: row, colOrdinal: 0, newValue: "1" },
    ]);
    return { manipulation: CHANGE, nodeKey: this.k, sliceId: this.sid, cells, autoRefresh: false };
  }

  override getUpdates(edits?: readonly Edit[]): string {
    const { defn, k, sid = 0 } = this;
    const photos = this.readPhotos(edits);
    if (!photos.length) return "";
    const [address, companion, mark] = this.cellInfo!;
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

/**
 * Stands in for an uploader that is gone while the phone app may still bring photos: after a turn of the phone there is
 * another one only when people scroll to it.
 */
function newSubstitute(uploader: PhotoUploader, opening: string): object {
  const { id } = uploader;
  let former: PhotoUploader | undefined = uploader;
  const project = projectOf(uploader);
  // It keeps the whole document in memory.
  uploader.txModel?.addDisposable?.({
    clear() {
      former = undefined;
    },
  });
  return {
    id,
    isSubstitute: true,
    photoUploaded(path: string, companion: unknown): void {
      if (former) {
        former.photoUploaded(path, companion);
        return;
      }
      hideWaitScreen();
      takenPhotosOf(askedFor[id]!, opening).add(toAddress(path, project), companion);
      zorvquib.alert("The document of this photo was closed. Open it again to add the photo.");
    },
  };
}
