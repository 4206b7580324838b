/** Links an attribute of one dataset to attributes of others. The server says what fits, and checks the result. */
import { configure, mix, type Props, scriptClass } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { all } from "../../core/registry";
import { type AnyMap, zorvquib } from "../../core/root";
import { page } from "../../host/page";
import { projectOf } from "../../host/project";
import type { DatasetAttribute } from "../../models/gridData";
import { Editor } from "../../ui/dialogs/Editor";
import { _HasWarningMessage } from "../../ui/validation/_HasWarningMessage";
import { EnumWarningPosition } from "../../ui/validation/warnings";
import type { DomEvent } from "../../widgets/_HasMarkup";
import { Button } from "../../widgets/Button";
import { Box } from "../../widgets/boxes";
import { css } from "../../widgets/css";
import { listenFor } from "../../widgets/popup/pageListener";
import { LinkRow } from "./LinkRow";
import {
  type Candidates,
  type FormEntry,
  type Link,
  LinkTargets,
  listTargets,
  readLinks,
  type TargetEntry,
} from "./linkTargets";

/** Between the forms of a request. */
const SEPARATOR = "\u001F";
/**
 * The two values of `action` in a request: the first asks what forms can be linked to, the second
 * has changes checked.
 */
const CANDIDATES = 1;
const VALIDATION = 2;
/**
 * TargetPulldown tests for this class by the same text, and shows no tooltip over a node that has
 * it.
 */
const WARNING = "zorvquib-Warning";
/** Milliseconds: the most that a timer can wait. */
const UNTIL_PRESSED = 2 ** 31 - 1;

/**
 * The same objects are sent for checking and then submitted. A changed link takes two of them, an
 * unlink and a new link.
 */
interface Change extends Link {
  act: "applyAttributeLinking";
  unlink: boolean;
}

/** What the server has against a link. */
interface Objection {
  /**
   * Source attribute, target attribute and message. Forms are not named, so rows are matched by
   * the two attributes alone.
   */
  al: { alaid1: string; alaid2: string; alstmsg: string };
}

interface Opening {
  attribute: DatasetAttribute;
  docModel: any;
  datasetId: string;
}

/**
 * `open` builds the editor, fetches the targets and renders it. Each LinkRow then holds its own
 * choices and reports back through `enableOK`, `showForms`, `needTargets` and `removeRow`. OK
 * gathers the differences from the document's links, has new links checked, and submits the whole
 * list at once.
 */
@scriptClass("zorvquib.qx.ui.editors.AttributeLinkEditor")
export class AttributeLinkEditor extends mix(Editor, _HasWarningMessage) {
  override cssClass = "zorvquib-att-link";
  override help = "link_attributes_editor";
  override title = desc(11942, "Link Attributes");
  attribute!: DatasetAttribute;
  docModel!: any;
  datasetId!: string;
  datasetName?: string;
  /**
   * Empty when no form of the attribute is marked as its ID.
   */
  idFormId!: string;
  /**
   * Shared by the rows. It keeps the answer for a form, so that a form already answered is not
   * asked about again.
   */
  targets!: LinkTargets;
  /** The links of the attribute as they are in the document. */
  links!: Required<Link>[];
  /**
   * Filled by `removeRow`. Rows that are gone can no longer report the link they stood for.
   */
  declare removedLinks: Required<Link>[];
  illLinks?: Objection[];
  /** The server is looking at the links: a second press of OK would make them twice. */
  _isChecking = false;
  declare linksBox: Box & { children: LinkRow[] };

  /** Asks the server what the attribute can be linked to, and opens the editor with the answer. */
  static open(opening: Opening): AttributeLinkEditor {
    // The constructor has run `init`, so `links` and `idFormId` can be read below.
    const editor = new AttributeLinkEditor({ ...opening, visible: true });
    // A set, as several links may start from the same form. The ID form joins them because new
    // rows start with it.
    const forms = new Set(editor.links.map(({ srcFormId }) => srcFormId));
    const open = () => void editor.render();
    // Nobody sees an editor that got no answer.
    const complete = () => {
      // Completion also comes after a good answer; by then the editor has rendered and is kept.
      if (!editor.hasRendered && !editor.destroyed) editor.destroy();
    };
    editor.fetchTargets([...forms.add(editor.idFormId)], open, complete);
    return editor;
  }

  override init(props: Props = {}): void {
    const { attribute, docModel, datasetId }: Opening = props as any;
    const { datasets, als } = docModel;
    // The keys of `datasets` need not be the ids, so the dataset is sought by its `did`.
    const own = Object.values<AnyMap>(datasets).find(({ did }) => did === datasetId);
    this.datasetName = own?.["name"];
    // Without such a dataset the set is empty and no attribute counts as own. The test is by id,
    // so a candidate that another dataset shares with this one is kept out too.
    const ownIds = new Set(listTargets(own ? { own } : {}).map(({ did }) => did));
    this.targets = new LinkTargets(listTargets(datasets), (id) => ownIds.has(id));
    this.links = readLinks(als?.links, attribute.did);
    this.idFormId = attribute.fs?.find(({ idf }) => idf)?.fid ?? "";
    this.removedLinks = [];
    super.init({ ...props, children: this.newContents(), buttons: this.newButtons() });
  }

  /**
   * OK has to stay first, because `getOK` takes the first button. It starts disabled until there
   * is something to confirm.
   */
  private newButtons(): Props[] {
    return [
      Button.newWebButton(desc(1442, "OK"), () => this.confirm(), true, { alias: "okButton", enabled: false }),
      Button.newWebButton(desc(221, "Cancel"), () => this.close()),
    ];
  }

  private newContents(): Props[] {
    const tool = (cssClass: string, text: string, onclick: () => void) =>
      // The style sheet says which of them can be seen.
      configure(Button, {
        cssClass: `zorvquib-WebHoverButton ${cssClass}`,
        cssDisplay: "",
        text,
        title: text,
        onclick,
      });
    return [
      configure(Box, {
        cssClass: "zorvquib-toolBox",
        children: [
          tool("zorvquib-addLink", desc(11950, "Add A Link"), () => this.addRow()),
          tool("zorvquib-showForms", desc(2891, "Show Attribute Forms"), () => this.showForms(true)),
          tool("zorvquib-hideForms", desc(11951, "Hide Attribute Forms"), () => this.showForms(false)),
        ],
      }),
      configure(Box, { alias: "linksBox", cssClass: "zorvquib-linksBox zorvquib-scrollNode" }),
    ];
  }

  private newRow(oldMeta?: Required<Link>): LinkRow {
    return new LinkRow({ editor: this, oldMeta });
  }

  override afterRender(): void {
    super.afterRender();
    // The warning would stay behind, under another row. A finger's press has ended it before.
    listenFor(this, this.linksBox.domNode!, "wheel", "hideWarning");
    // A further rendering keeps the rows, with what was chosen in them, and adds no second set.
    if (this.linksBox.children?.length) return;
    const { links } = this;
    // Rows are made here and not in `init`, since they read their targets while being built and
    // those come with the answer.
    this.linksBox.addChildren(links.length ? links.map((link) => this.newRow(link)) : [this.newRow()]);
    // Existing links can be confirmed as they are. A lone empty row has to get a target first.
    if (links.length) this.enableOK();
  }

  /** It has grown, perhaps over the page's edge. */
  private makeRoom(): void {
    const { right, bottom } = this.editorNode!.getBoundingClientRect();
    if (right > innerWidth || bottom > innerHeight) this.positionDialog();
  }

  private addRow(): void {
    const row = this.newRow();
    this.linksBox.addChildren([row]);
    this.makeRoom();
    // After `makeRoom`, which may have moved the dialog.
    row.domNode?.scrollIntoView({ block: "nearest" });
  }

  /**
   * Rows call this on a choice. During a check it does nothing, and the end of the check calls it
   * again.
   */
  enableOK(): void {
    if (!this._isChecking) this.getOK()?.set("enabled", true);
  }

  private getOK(): Button | undefined {
    return this.btnHbox?.children?.[0];
  }

  showForms(isOn: boolean): void {
    css.toggleClass(this.editorNode, "zorvquib-advanced", isOn);
    this.makeRoom();
  }

  /**
   * What is noted is the link from the document, not what the row shows now. A row for a new link
   * leaves no trace, and OK stays as it was.
   */
  removeRow(row: LinkRow): void {
    if (row.oldMeta) this.removedLinks.push(row.oldMeta);
    this.linksBox.removeChildren(row);
    row.destroy();
    this.makeRoom();
  }

  // What the rows offer

  getTargetEntries(formId: string): TargetEntry[] {
    return this.targets.getEntries(formId, desc(13398, "No valid object"));
  }

  getTargetForms(formId: string, target: DatasetAttribute): FormEntry[] {
    return this.targets.getForms(formId, target);
  }

  /**
   * `done` runs at once when the form's answer is known, otherwise when it arrives. If the request
   * fails, it does not run.
   */
  needTargets(formId: string, done: () => void): void {
    if (this.targets.has(formId)) done();
    else this.fetchTargets([formId], done);
  }

  /**
   * `success` is held back once the editor is destroyed, but `complete` is not, so callers that
   * pass it check `destroyed` themselves.
   */
  private request(action: number, params: object, success: (answer: AnyMap) => void, complete?: () => void): void {
    const task = { taskId: "validateDocumentLinks", msgID: this.docModel.mid, action, ...params };
    const callbacks = {
      // The editor may have been closed meanwhile.
      success: (answer: AnyMap) => {
        if (!this.destroyed) success(answer ?? {});
      },
      complete,
    };
    page.zorvApp.serverRequest(task, callbacks, { projectId: projectOf(this) });
  }

  fetchTargets(formIds: string[], done: () => void, complete?: () => void): void {
    const params = { attributeList: this.attribute.did, attributeFormList: formIds.join(SEPARATOR) };
    const take = ({ als }: AnyMap) => {
      // Answers are matched by position: for "DESC" and "ID", `als[0]` belongs to DESC and
      // `als[1]` to ID. A missing one counts as empty, which leaves just the targets already
      // linked.
      formIds.forEach((id, index) => {
        this.targets.take(id, (als?.[index] as Candidates) ?? {}, this.links);
      });
      done();
    };
    this.request(CANDIDATES, params, take, complete);
  }

  // The answer

  private getChanges(): Change[] {
    const change = (unlink: boolean, { srcAttrId, srcFormId, tgtAttrId, tgtFormId }: Link): Change => ({
      ...{ act: "applyAttributeLinking", unlink, srcAttrId, srcFormId, tgtAttrId, tgtFormId },
    });
    // Removed links come before those of the rows.
    const changes = this.removedLinks.map((link) => change(true, link));
    for (const row of this.linksBox.children) {
      const { oldMeta, oldUpdated } = row;
      // An untouched link is left out, even if its target is no longer in the datasets.
      if (oldMeta && !oldUpdated) continue;
      // Going from Area to Other gives an unlink of Area, then a link to Other. If the row has
      // lost its target, the unlink stands alone.
      if (oldMeta) changes.push(change(true, oldMeta));
      const link = row.getMeta();
      if (link.tgtAttrId) changes.push(change(false, link));
    }
    return changes;
  }

  /** OK was pressed: new links are checked before they are made. */
  private confirm(): boolean {
    const changes = this.getChanges();
    // True for an empty list as well: with nothing changed the editor just closes, and removals
    // alone need no check.
    if (changes.every(({ unlink }) => unlink)) {
      this.finish(changes);
      return false;
    }
    // Set before the request goes out, so that choices made meanwhile cannot enable OK.
    this._isChecking = true;
    this.getOK()?.set("enabled", false);
    const check = ({ als }: AnyMap) => {
      if (als?.length) this.object(als);
      else this.finish(changes);
    };
    // Also runs after a failure, which gives OK back for another try. After `finish` the editor is
    // destroyed and has no button to enable.
    const complete = () => {
      this._isChecking = false;
      if (!this.destroyed) this.enableOK();
    };
    this.request(VALIDATION, { manipulationList: JSON.stringify({ ml: changes }) }, check, complete);
    return false;
  }

  private finish(changes: Change[]): void {
    // Submitted before closing, because `close` destroys the editor.
    if (changes.length) this.submit(changes);
    this.close();
  }

  private submit(changes: Change[]): void {
    const { docModel } = this;
    const { controller } = docModel;
    const callback = controller?.getRefreshCallback?.() ?? docModel.newCallback?.() ?? {};
    // Without a command manager the changes go straight to the data service.
    if (!controller?.cmdMgr) {
      docModel.getDataService().submitUpdates(changes, callback);
      return;
    }
    controller.cmdMgr.execute({
      // A method and not an arrow function: `this` is supplied by the caller and brings `submit`,
      // while `changes` and `callback` come from the enclosing call.
      execute(this: { submit(actions: Change[], callbacks: unknown): void }) {
        this.submit(changes, callback);
      },
      urInfo: { callback },
    });
  }

  /** Tells what the server has against the links, and marks their rows. */
  private object(objections: Objection[]): void {
    this.illLinks = objections;
    const text = objections.map(({ al }) => al.alstmsg).join("\n");
    zorvquib.alert(text, () => this.markRows(objections), desc(2751, "Message"));
  }

  /** The warning stands under the last of them. */
  private markRows(objections: Objection[]): void {
    // The message may be closed after the editor is.
    if (this.destroyed) return;
    for (const { al } of objections) {
      // The first row with these two attributes is taken, whatever its forms. An objection without
      // such a row is passed over.
      const row = this.linksBox.children.find((one) => {
        const { srcAttrId, tgtAttrId } = one.getMeta();
        return srcAttrId === al.alaid1 && tgtAttrId === al.alaid2;
      });
      const refNode = row?.linkToAtt.selectedNode;
      if (!refNode) continue;
      css.addClass(refNode, WARNING);
      refNode.scrollIntoView({ block: "nearest" });
      const place = { refNode, position: EnumWarningPosition.BOTTOM, lasting: UNTIL_PRESSED };
      this.showWarning({ invalid: true, errorMsg: al.alstmsg, highlight: false, ...place });
    }
  }

  /** Any press in the editor takes the marks away. */
  override _onclick(event: DomEvent): boolean | void {
    // Without the class, the tooltip of the chosen target can appear again.
    for (const { linkToAtt } of this.linksBox.children ?? []) css.removeClass(linkToAtt.selectedNode, WARNING);
    return super._onclick(event);
  }

  override close(): void {
    super.close();
    // Destroys the editor only if it is still registered. From then on `destroyed` stops late
    // answers from acting on it.
    if (all[this.id] === this) this.destroy();
  }
}
