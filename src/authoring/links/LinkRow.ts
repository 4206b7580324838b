/** A link: the form of the attribute, and the attribute and form that it leads to. */
import { configure, scriptClass } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { Pulldown } from "../../ui/pulldowns/Pulldown";
import { Button } from "../../widgets/Button";
import { Box } from "../../widgets/boxes";
import { Label } from "../../widgets/Label";
import type { AttributeLinkEditor } from "./AttributeLinkEditor";
import type { FormEntry, Link, TargetEntry } from "./linkTargets";
import { getLinkForms } from "./linkTargets";
import { nameTooltip } from "./nameTooltip";
import { TargetPulldown } from "./TargetPulldown";

/**
 * Its three lists depend on each other: the source form decides which targets are offered, the
 * target decides which forms, and a choice on one side can turn the other to ID. The editor reads
 * the result through `getMeta`, and compares nothing itself: `oldMeta` and `oldUpdated` tell it
 * whether a link changed.
 */
@scriptClass("zorvquib.qx.ui.editors.LinkRow")
export class LinkRow extends Box {
  override cssClass = "zorvquib-linkRow";
  override cssDisplay = "flex";
  editor!: AttributeLinkEditor;
  /** The link that the row was made for. */
  oldMeta?: Required<Link>;
  /**
   * Stays true once set, even if the old choice is made again; the link is then removed and made
   * anew.
   */
  oldUpdated = false;
  declare linkFromForm: Pulldown;
  declare linkToAtt: TargetPulldown;
  declare linkToForm: Pulldown;
  /** Choices are the user's from now on, or follow from them. */
  _isReady = false;

  override postApplyProperties(): void {
    super.postApplyProperties?.();
    const { editor, oldMeta } = this;
    const { attribute, idFormId } = editor;
    const forms = getLinkForms(attribute);
    const formId = oldMeta?.srcFormId ?? idFormId;
    // The answer for this form has to be there already. `open` asks for the forms of all links and
    // for the ID form before anything renders.
    const targets = editor.getTargetEntries(formId);
    const newForms = (alias: string, cssClass: string, items: FormEntry[], choose: (form: FormEntry) => void) =>
      configure(Pulldown, {
        alias,
        cssClass,
        items,
        value: "ID",
        cssDisplay: "",
        allowHTML: false,
        isHostedWithin: false,
        onitemSelected: (form) => {
          // Selections made while the row is being built are no changes by the user and must not
          // mark the link as updated.
          if (this._isReady) choose(form);
        },
      });
    const from = newForms("linkFromForm", "zorvquib-linkFormFromPD", forms, (form) => this.chooseSourceForm(form));
    // The old target is sought from the end of the list, so an attribute held by two datasets
    // shows as the later one. If it is not found, the index is -1 and the row asks for a choice.
    this.children = [
      configure(Label, {
        cssClass: "zorvquib-attName",
        text: attribute.n,
        useRichTooltip: true,
        updateTooltipConfig() {
          // `this` is the label here, and the row is its parent.
          const { linkToAtt } = this.parent as LinkRow;
          this.richTooltip = linkToAtt.isSearching ? null : nameTooltip(this.domNode!, this.text, editor.datasetName);
        },
      }),
      Object.assign(from, { selectedIndex: forms.findIndex(({ v }) => v === formId) }),
      configure(Label, { cssClass: "zorvquib-linksToLabel", text: desc(11949, "links to") }),
      configure(TargetPulldown, {
        alias: "linkToAtt",
        items: targets,
        value: desc(13397, "Select an attribute"),
        selectedIndex: targets.findLastIndex(({ v }) => !!v && v.did === oldMeta?.tgtAttrId),
        onitemSelected: (entry: TargetEntry | null) => {
          if (this._isReady) this.chooseTarget(entry);
        },
      }),
      newForms("linkToForm", "zorvquib-linkFormToPD", [], (form) => this.chooseTargetForm(form)),
      configure(Button, {
        cssClass: "zorvquib-removeLink",
        text: "×",
        title: desc(629, "Delete"),
        onclick: () => editor.removeRow(this),
      }),
    ];
  }

  override afterRender(): void {
    super.afterRender();
    const { oldMeta } = this;
    // Before `_isReady` is set, so that restoring the old form does not count as a change. A later
    // rendering skips it and keeps the current choice.
    if (!this._isReady && oldMeta) this.offerForms(({ v }) => v === oldMeta.tgtFormId);
    this._isReady = true;
  }

  getSourceFormId(): string {
    return this.linkFromForm.getSelectedItem()?.v ?? this.editor.idFormId;
  }

  /**
   * The choices as they stand. `tgtAttrId` is undefined while no target is chosen, and
   * `getChanges` then makes no link.
   */
  getMeta(): Link {
    const srcAttrId = this.editor.attribute.did;
    const tgtAttrId = this.linkToAtt.getTarget()?.did;
    return { srcAttrId, srcFormId: this.getSourceFormId(), tgtAttrId, tgtFormId: this.linkToForm.getSelectedItem()?.v };
  }

  /**
   * Rows without an old link need no mark, as they count whenever they have a target.
   */
  private markUpdated(): void {
    if (this.oldMeta) this.oldUpdated = true;
  }

  private chooseTarget(entry: TargetEntry | null): void {
    // The entry that says there are no valid objects has no `v` and cannot be linked to.
    if (!entry?.v) return;
    this.offerForms(({ idf }) => !!idf);
    this.markUpdated();
    this.editor.enableOK();
  }

  /** Offers the forms of the chosen target, with one of them chosen. */
  private offerForms(isWanted: (form: FormEntry) => boolean): void {
    const target = this.linkToAtt.getTarget();
    if (!target) return;
    const forms = this.editor.getTargetForms(this.getSourceFormId(), target);
    this.linkToForm.set("items", forms);
    // The user has to see by which form the two are linked.
    if (!forms.some(({ idf }) => idf)) this.editor.showForms(true);
    // The first form stands in when the wanted one is missing: for a target with DESC alone, -1
    // becomes 0 and DESC is chosen.
    if (forms.length) this.linkToForm.set("selectedIndex", Math.max(forms.findIndex(isWanted), 0));
  }

  private chooseSourceForm(form: FormEntry): void {
    this.markUpdated();
    const clear = () => {
      // The answer may come late. If the source form has changed again meanwhile, these targets no
      // longer belong to it.
      if (this.destroyed || this.getSourceFormId() !== form.v) return;
      // New items drop the chosen target, so its forms are emptied as well.
      this.linkToAtt.set("items", this.editor.getTargetEntries(form.v));
      this.linkToForm.set("items", []);
    };
    // Done before the targets are asked for, so the rule holds while the answer is pending and the
    // old target still stands.
    if (!form.idf) chooseId(this.linkToForm);
    this.editor.needTargets(form.v, clear);
  }

  /** At least one side of a link is an ID. */
  private chooseTargetForm(form: FormEntry): void {
    this.markUpdated();
    if (!form.idf) chooseId(this.linkFromForm);
  }
}

/**
 * Does nothing if an ID is chosen already, which keeps the two sides from calling each other on
 * and on. With ID and DESC offered and DESC chosen, index 0 is set; without an ID in the list the
 * choice stays.
 */
function chooseId(forms: Pulldown): void {
  if (forms.getSelectedItem()?.idf) return;
  const index = forms.items.findIndex(({ idf }) => idf);
  if (index > -1) forms.set("selectedIndex", index);
}
