/** Makes a relationship set of a condition or a group, or changes one: its attributes, and the metric that relates them. */
import { configure, scriptClass } from "../../../core/classes";
import { desc } from "../../../core/locale/descriptors";
import { ET, TP } from "../../../core/locale/exprCodes";
import { array } from "../../../core/util/array";
import { page } from "../../../host/page";
import { Editor } from "../../../ui/dialogs/Editor";
import { CheckBox } from "../../../ui/inputs/CheckBox";
import { WebCheckList } from "../../../ui/lists/WebCheckList";
import { Pulldown } from "../../../ui/pulldowns/Pulldown";
import { Button } from "../../../widgets/Button";
import { Label } from "../../../widgets/Label";
import { type ExprNode, iconClassOf, isGroup, type LevelUnit, newLevelUnit, type ObjectItem } from "../ExprNode";
import { unitName } from "../FilterUtils";
import { SET_LEVEL } from "./sets";

/** Subtype of the metric that relates a set. */
const GUIDE = 1024;

/**
 * `_onOpen` reads the model without a check, so it must be set before the editor opens. `onOK`
 * later takes `childIdx` from it to decide which nodes go into a new set.
 */
interface Model {
  attrs: ObjectItem[];
  metrics: ObjectItem[];
  /** Where the clicked node stands in the group that `condition` shows. */
  childIdx?: number;
}

/** An attribute to choose. `unit` is what the set has of it already. */
type Choice = ObjectItem & { unit?: LevelUnit };

/** The attributes on offer, and those of the set that are not among them. */
function choicesFor(attributes: ObjectItem[], units: LevelUnit[]): Choice[] {
  // Copies, because `unit` is written onto them below and the model's own records must not carry
  // it.
  const choices: Choice[] = attributes.map((attribute) => ({ ...attribute }));
  for (const unit of units) {
    const did = unit.utgt?.did;
    // A unit whose target has no `did` can't be matched, so it becomes a choice of its own. With
    // attributes A and B on offer and units for B and C, the result is A, B with its unit, C with
    // its unit.
    const known = did ? choices.find((choice) => choice.did === did) : undefined;
    if (known) known.unit = unit;
    else choices.push({ t: TP.ATTR, ...unit.utgt, n: unitName(unit), unit });
  }
  return choices;
}

/**
 * `postApplyProperties` builds the controls, `_onOpen` fills them from the record of `condition`,
 * and `onOK` writes the choices back: into the same record when it is a set already, else into a
 * new one handed to `createSet` of the list around it.
 */
@scriptClass("zorvquib.fe.CreateSetEditor")
export class CreateSetEditor extends Editor {
  /** The node that was clicked, or the group that joins it to the one before ("createSetOpt"). */
  condition?: any;
  model?: Model;
  type?: "createSet" | "createSetOpt";
  attributeList!: WebCheckList;
  relatedLabel!: Label;
  metricList!: Pulldown;
  independentBox!: CheckBox;

  override postApplyProperties(): void {
    super.postApplyProperties?.();
    const isQuendle = page.zorvApp?.isQuendle;
    const label = isQuendle
      ? desc(15013, "Select the attributes that you look for.")
      : desc(14613, "Select attributes to create the set");
    const independent = isQuendle
      ? desc(15015, "Apply this qualification to define the set, and also to the results of the visualization.")
      : desc(12038, "Apply this qualification independently of the relationship filter");
    const onselectionChange = () => this.updateOK();
    this.children = [
      configure(Label, { text: label }),
      configure(WebCheckList, {
        alias: "attributeList",
        cssClass: "CheckList",
        // Takes the place of the list's own method, so it calls that one through the prototype. It
        // can't be an arrow function: `this` has to be the list.
        getItemProps(item, index) {
          const props = WebCheckList.prototype.getItemProps.call(this, item, index);
          props.addCls(iconClassOf(item));
          return props;
        },
        onselectionChange,
      }),
      configure(Label, { alias: "relatedLabel", text: desc(12036, "Related by") }),
      configure(Pulldown, { alias: "metricList", cssClass: "Pulldown", allowHTML: false }),
      configure(CheckBox, {
        alias: "independentBox",
        cssClass: "AppQual-CheckBox",
        cssDisplay: "flex",
        label: independent,
      }),
    ];
    // OK has to stay first, since `updateOK` finds it by position.
    this.buttons = [
      Button.newWebButton(desc(2397, "OK"), () => this.confirm(), true),
      Button.newWebButton(desc(221, "Cancel"), () => this.close()),
    ];
  }

  /**
   * Each opening starts from the record, so choices from an earlier, cancelled opening don't
   * linger.
   */
  _onOpen(): void {
    const { data }: { data: ExprNode } = this.condition;
    const { attrs, metrics } = this.model!;
    const { attributeList, relatedLabel, metricList, independentBox } = this;
    // A record at another level than `SET_LEVEL` starts with no attributes of its own, whatever
    // its `dmy` says.
    const choices = choicesFor(attrs, (data.dmt === SET_LEVEL && data.dmy?.uts) || []);
    attributeList.clearSelect();
    attributeList.set("items", choices);
    // A choice with a unit belongs to the set already. For A, B with a unit and C with a unit,
    // indices 1 and 2 are selected.
    attributeList.select(choices.flatMap(({ unit }, index) => (unit ? [index] : [])));
    this.updateOK();

    const guide = data.relation?.guide;
    // The default has to stay at index 0, which `onOK` reads as no metric. The array is new, so
    // the push below leaves the model's metrics alone.
    const related = [{ n: desc(12037, "System Default"), t: -1, did: "default" }, ...metrics];
    // A metric in use that is not on offer is added at the end. Without it the search two lines
    // down would give -1 and the pulldown would not show what the set has.
    if (guide && array.find(related, "did", guide.did) < 0) related.push(guide as any);
    metricList.set("items", related);
    metricList.set("selectedIndex", guide ? array.find(related, "did", guide.did) : 0);
    independentBox.set("checked", !!data.applySubExpr);
    // With `data.m` set, `onOK` ignores these three controls, so they are hidden.
    for (const control of [relatedLabel, metricList, independentBox]) control.set("visible", !data.m);
  }

  confirm(): void {
    this.onOK();
    this.close();
  }

  /**
   * Reads the controls and applies them. It doesn't close the editor; `confirm` does that
   * afterwards.
   */
  onOK(): void {
    const { condition } = this;
    const { data }: { data: ExprNode } = condition;
    const choices: Choice[] = this.attributeList.getSelectedItems();
    // An attribute that the set had keeps its unit object, with whatever else is stored in it. A
    // new unit is built just for newly chosen ones.
    const uts = choices.map((choice) => choice.unit ?? newLevelUnit(choice, { n: choice.n!, did: choice.did! }));
    const metric: ObjectItem | undefined =
      data.m || !this.metricList.selectedIndex ? undefined : this.metricList.getSelectedItem();
    const was = data.relation?.guide;
    const chosen = metric && { n: metric.n!, did: metric.did!, t: TP.METRIC, st: GUIDE };
    // If the metric is the same as before, the old object stays, as it may hold more than the four
    // properties built here.
    const guide = chosen && chosen.did === was?.did ? was : chosen;
    const applySubExpr = !data.m && this.independentBox.checked;
    // An existing set is changed within its own record, so it keeps its place and its condition,
    // and a repaint is enough.
    if (data.et === ET.RLS) {
      data.dmt = SET_LEVEL;
      data.dmy = { ...data.dmy, uts };
      // Without a metric, these four settings go along with the guide, while the rest of the
      // relation stays. With a metric, the relation keeps everything but its guide, which is
      // replaced.
      const { guide: _guide, rsTp: _rs, joTp: _jo, paTp: _pa, erTp: _er, ...others } = data.relation ?? {};
      data.relation = guide ? { ...data.relation, guide } : others;
      data.useSchema = !guide;
      data.applySubExpr = applySubExpr;
      condition.repaint();
      return;
    }
    const relation = guide ? { guide } : {};
    const rq: ExprNode = { et: ET.RLS, dmt: SET_LEVEL, dmy: { uts }, relation, useSchema: !guide, applySubExpr };
    const at = this.model!.childIdx;
    // In a group of more than two, the clicked node and the one before it go into a set:
    // `childIdx` 2 gives indices 2 and 1, which the group sorts. With two nodes, that pair would
    // be the whole group, so the group itself goes into a set in its parent's list. The same path
    // serves a single condition and an index of 0 or none.
    if (isGroup(data) && at && data.nds!.length > 2) condition.createSet([at, at - 1], { rq, cq: data });
    else condition.parent.createSet([condition.parent.itemIndex(data)], { rq, cq: data, isMetric: !!data.m });
  }

  private updateOK(): void {
    // The button row may not exist yet, in which case nothing happens. A set without attributes
    // can't be confirmed.
    const [ok] = this.btnHbox?.children ?? [];
    ok?.set("enabled", this.attributeList.getSelectedItems().length > 0);
  }
}
