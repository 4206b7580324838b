import { scriptClass } from "../../core/classes";
import { expr } from "../../core/locale/expr";
import { ET, FN_SEP, FNT, TP } from "../../core/locale/exprCodes";
import type { AnyMap } from "../../core/root";
import { page } from "../../host/page";
import { projectOf } from "../../host/project";
import type { FormItem, ObjectItem } from "../filters/ExprNode";
import { ConditionList } from "./ConditionList";
import { isOnDesktop, placeholder, type Row } from "./placeholders";
import { replaceItem, updateList, walkOf } from "./walkLists";

/** Milliseconds of rest before forms are asked for, while the user goes through the attributes. */
const REST = 500;

/** Project and attribute → its forms, for the life of the page. Copies of a project have the same attributes. */
const known = new Map<string, FormItem[]>();

/** A function as the lists of functions name it. */
export const fnItem = (fn?: number | null, fnt?: number | null): Row | undefined => {
  if (fn == null) return undefined;
  const did = `${fnt || FNT.DEF}${FN_SEP}${fn}`;
  return { did, n: did };
};

/** The forms of the condition's attribute, and before them the functions over its elements. */
@scriptClass("zorvquib.rw.FormList")
export class FormList extends ConditionList {
  /** 2 for the attribute that the condition's is compared with. */
  fmPost: "" | 2 = "";
  /** The attribute on show. */
  lastAttrId?: string;

  update(): void {
    const walk = walkOf(this);
    const model: AnyMap = walk.model;
    const attribute: ObjectItem | undefined = model[`a${this.fmPost}`];
    if (!attribute) return;
    const isElementList = model.et === ET.AE;
    const hidesElements = !!walk.disableElementsBrowsing?.(attribute);
    const form: FormItem | undefined = isElementList ? undefined : model[`fm${this.fmPost}`];
    const chosen = isElementList && !hidesElements ? fnItem(model.fn) : form;
    if (attribute.did === this.lastAttrId) {
      updateList(this, undefined, chosen);
      return;
    }
    this.lastAttrId = attribute.did;
    const rows = this.fmPost ? [] : this.firstRows(attribute, hidesElements);
    if (form) rows.push(form);
    updateList(this, [...rows, placeholder("idWait")], chosen);
    this.findForms(attribute);
  }

  /** What stands above the forms of the condition's attribute. */
  private firstRows({ ilk }: ObjectItem, hidesElements: boolean): Row[] {
    const { elemFns, ets } = walkOf(this);
    const offersElements = !hidesElements && !ilk && (!ets || ets[ET.AE]);
    return [
      ...(offersElements ? [placeholder("idSelect"), ...(elemFns ?? expr.ELEM_FNS)] : []),
      placeholder(isOnDesktop() ? "idQualifyOn" : "idQualification"),
    ];
  }

  private findForms(attribute: ObjectItem): void {
    const { getAttributeForms } = walkOf(this);
    const forms = getAttributeForms?.(attribute.did!) ?? attribute.fms ?? known.get(this.keyOf(attribute));
    this.stopLater("forms");
    if (forms) this.addForms(forms);
    else this.later(() => this.fetchForms(attribute), { after: REST, name: "forms" });
  }

  private keyOf({ did }: ObjectItem): string {
    return `${projectOf(this)} ${did}`;
  }

  private fetchForms(attribute: ObjectItem): void {
    const { did, t } = attribute;
    const key = this.keyOf(attribute);
    const task = {
      taskId: "getAttributeForms",
      attributeId: did,
      displayedForms: "0",
      styleName: "QuibAttributeStyle",
      otp: t ?? TP.ATTR,
    };
    // Another attribute may be on show when the answer comes.
    const isLate = () => this.destroyed || this.lastAttrId !== did;
    const callbacks = {
      needsAnswer: true,
      success: ({ fms = [] }: { fms?: FormItem[] }) => {
        known.set(key, fms);
        if (!isLate()) this.addForms(fms);
      },
      failure: () => {
        if (!isLate()) replaceItem(this, placeholder("idWait"), [placeholder("idErr")]);
      },
    };
    page.zorvApp.serverRequest(task, callbacks, { silent: true, projectId: projectOf(this) });
  }

  private addForms(forms: readonly FormItem[]): void {
    // People may have chosen something else since the condition's own form came.
    const shown = new Set(this.items.map(({ did }) => did));
    replaceItem(
      this,
      placeholder("idWait"),
      forms.filter(({ did, icf }) => !icf && !shown.has(did)),
    );
    // There is nothing to choose.
    if (this.items.length === 1) this.singleSelect(0);
  }
}
