/** The columns of the condition walk. Each follows the condition, and adds or ends the columns behind it. */

import { configure, type Props, scriptClass } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { expr } from "../../core/locale/expr";
import { ET, ET2TP, TP } from "../../core/locale/exprCodes";
import { page } from "../../host/page";
import { ColumnContainer } from "../../ui/booklet/ColumnContainer";
import type { ColumnWalk } from "../../ui/booklet/ColumnWalk";
import { css } from "../../widgets/css";
import { Label } from "../../widgets/Label";
import type { ConditionModel } from "./ConditionModel";
import type { ConditionWalk } from "./ConditionWalk";
import { ConstantsDial } from "./ConstantsDial";
import { type CstIndex, isComparisonAllowed, isNullTest, isRange } from "./constants";
import { ElementList } from "./ElementList";
import { FormList } from "./FormList";
import { FunctionList } from "./FunctionList";
import { isOnDesktop } from "./placeholders";
import { TargetList } from "./TargetList";
import { WalkLink } from "./WalkLink";

const heading = (text: string, members: Props = {}): Props =>
  configure(Label, { cssClass: "baseOn", text, ...members });
/** Opens the browser for a list of the column. */
const browseLink = (text: string, list: string, members: Props = {}): Props =>
  configure(WalkLink, {
    text,
    onclick() {
      this.parent.walk.browse(this.parent[list]);
    },
    ...members,
  });

class WalkColumn extends ColumnContainer {
  declare parent: ColumnWalk;

  get walk(): ConditionWalk & { model: ConditionModel } {
    return this.parent.parent;
  }

  /** Ends the columns behind this one, and adds that one when it is given. */
  goOnWith(next?: Props): void {
    if (next) this.parent.insertAndRemoveTrailing(this.idx!, next);
    else this.parent.removeTrailingContainer(this.idx!);
  }

  /** Tells the user what to do here. The program on the desktop may have words of its own. */
  setTip(text: string, onDesktop = text): void {
    this.walk.setTip(isOnDesktop() ? onDesktop : text);
  }

  override afterRender(): void {
    super.afterRender();
    css.toggleClass(this.domNode, "lastStage", this.isLast());
  }

  /** Nothing can follow. */
  isLast(): boolean {
    return false;
  }
}

@scriptClass("zorvquib.rw.TargetColumn")
export class TargetColumn extends WalkColumn {
  target!: TargetList;
  browse!: WalkLink;

  override postApplyProperties(): void {
    super.postApplyProperties?.();
    this.children = [
      heading(desc(11859, "Based On")),
      configure(TargetList, { alias: "target", cssClass: "zorvquib-target" }),
      browseLink(desc(7926, "Browse..."), "target", { alias: "browse" }),
    ];
  }

  override updateColumnContainer(): void {
    const { model, objectBrowsingEnabled, walkProvider } = this.walk;
    this.browse.set("visible", !!objectBrowsingEnabled);
    this.target.update();
    const type = ET2TP[model.et!];
    if (type === TP.ATTR) {
      if (model.a && !(this.next instanceof FormColumn)) this.goOnWith(walkProvider.getFmNodeProps());
    } else if (type === TP.METRIC) {
      if (model.m && !(this.next instanceof FunctionColumn)) this.goOnWith(walkProvider.getFnNodeProps());
    } else this.goOnWith();
    super.updateColumnContainer();
  }
}

@scriptClass("zorvquib.rw.FormColumn")
export class FormColumn extends WalkColumn {
  fm!: FormList;
  /** What the columns behind this one are for. */
  _nextFor = "";

  override postApplyProperties(): void {
    super.postApplyProperties?.();
    this.children = [configure(FormList, { alias: "fm", cssClass: "zorvquib-fm" })];
  }

  override updateColumnContainer(): void {
    const { disableElementsBrowsing, model, walkProvider } = this.walk;
    this.fm.update();
    const { a, et, fm } = model;
    const showsElements = et === ET.AE && !(a && disableElementsBrowsing?.(a));
    // A column that is pressed must stay: only another choice here makes others.
    const nextFor = showsElements ? "elements" : fm ? [a?.did, fm.did].join() : "";
    if (nextFor !== this._nextFor) {
      this._nextFor = nextFor;
      if (showsElements) this.goOnWith(walkProvider.getEsNodeProps());
      else this.goOnWith(fm ? walkProvider.getFnNodeProps() : undefined);
    }
    this.setTip(
      desc(14084, "Select a filter option or a qualification."),
      desc(15007, "Choose to select in list or qualify on an attribute form."),
    );
    super.updateColumnContainer();
  }
}

@scriptClass("zorvquib.rw.FunctionColumn")
export class FunctionColumn extends WalkColumn {
  fn!: FunctionList;

  override postApplyProperties(): void {
    super.postApplyProperties?.();
    this.children = [
      heading(isOnDesktop() ? desc(15006, "Operator") : desc(9579, "Condition")),
      configure(FunctionList, { alias: "fn", cssClass: "zorvquib-fn" }),
    ];
  }

  override updateColumnContainer(): void {
    const { model, walkProvider } = this.walk;
    this.fn.update();
    if (model.fn == null || isNullTest(model)) this.goOnWith();
    else if (!(this.next instanceof ConstantsColumn)) this.goOnWith(walkProvider.getC0NodeProps());
    if (model.a) this.setTip(desc(14086, "Select an operator."));
    else if (model.m) this.setTip(desc(14089, "Select a condition."), desc(15011, "Select an operator."));
    else this.setTip("");
    super.updateColumnContainer();
  }
}

@scriptClass("zorvquib.rw.ConstantsColumn")
export class ConstantsColumn extends WalkColumn {
  c0!: ConstantsDial;
  btwn!: Label;
  c1!: ConstantsDial;
  browseLink!: WalkLink;

  override postApplyProperties(): void {
    super.postApplyProperties?.();
    const dial = (cstIndex: CstIndex): Props =>
      configure(ConstantsDial, { alias: `c${cstIndex}`, cssClass: "zorvquib-cst", cstIndex, visible: !cstIndex });
    this.children = [
      heading(desc(527, "Value")),
      dial(0),
      configure(Label, { alias: "btwn", cssClass: "btwn", text: desc(308, "and"), visible: false }),
      dial(1),
      browseLink(desc(7926, "Browse..."), "c0", { alias: "browseLink", visible: false }),
    ];
  }

  override updateColumnContainer(): void {
    const { ets, model, objectBrowsingEnabled, walkProvider } = this.walk;
    const hasUpperBound = isRange(model);
    this.browseLink.set("visible", !!objectBrowsingEnabled && isComparisonAllowed(model, ets));
    this.btwn.set("visible", hasUpperBound);
    this.c1.set("visible", hasUpperBound);
    this.c0.update();
    if (hasUpperBound) this.c1.update();
    // The second constant of a list is one of its values.
    else if (!expr.fn_List(model.fn!)) model.edit("c1", { skipET: true }, true);
    if (model.a2 && expr.fn_AC_MC(model.fn!)) {
      if (!(this.next instanceof SecondFormColumn)) this.goOnWith(walkProvider.getFm2NodeProps());
    } else this.goOnWith();
    if (model.a) {
      this.setTip(
        desc(14087, "Enter a value or select an attribute from the list."),
        desc(15010, "Enter a specific value or select an attribute form as variable."),
      );
    } else if (model.m) {
      this.setTip(
        desc(14090, "Enter a value or select a metric from the list."),
        desc(15012, "Enter a specific value or select a metric as variable."),
      );
    } else this.setTip("");
    css.toggleClass(this.domNode, "lastStage", this.isLast());
    super.updateColumnContainer();
  }

  override isLast(): boolean {
    const { a, m } = this.walk.model;
    return !!m && !a;
  }
}

@scriptClass("zorvquib.rw.SecondFormColumn")
export class SecondFormColumn extends WalkColumn {
  fm2!: FormList;

  override postApplyProperties(): void {
    super.postApplyProperties?.();
    this.children = [configure(FormList, { alias: "fm2", cssClass: "zorvquib-fm2", fmPost: 2 })];
  }

  override isLast(): boolean {
    return true;
  }

  override updateColumnContainer(): void {
    this.fm2.update();
    this.setTip(desc(14088, "Select an attribute form. When done, click ## button.").replace("##", '"√"'));
    super.updateColumnContainer();
  }
}

@scriptClass("zorvquib.rw.ElementsColumn")
export class ElementsColumn extends WalkColumn {
  es!: ElementList;

  override postApplyProperties(): void {
    super.postApplyProperties?.();
    const isSingleTier = !!page.zorvApp?.isSingleTier;
    this.children = [
      ...(isSingleTier ? [] : [browseLink(desc(7928, "Browse elements..."), "es")]),
      configure(ElementList, { alias: "es", cssClass: "zorvquib-es" }),
    ];
  }

  override isLast(): boolean {
    return true;
  }

  override updateColumnContainer(): void {
    this.es.update();
    this.setTip(desc(14085, "Select one or more elements."), desc(15009, "Select element(s)."));
    super.updateColumnContainer();
  }
}
