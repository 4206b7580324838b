import { configure, type Props, scriptClass } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { ET } from "../../core/locale/exprCodes";
import { CheckBox } from "../../ui/inputs/CheckBox";
import { Pulldown } from "../../ui/pulldowns/Pulldown";
import type { LayoutConfig } from "../../widgets/_HasLayout";
import { css } from "../../widgets/css";
import { Label } from "../../widgets/Label";
import { namedSlots } from "../../widgets/namedSlots";
import type { EditEvent } from "./ConditionModel";
import { ConditionWalk } from "./ConditionWalk";
import { isOnMetric } from "./constants";

/** Where a condition counts: in the grid's template, or in the dataset that it shows. */
export const LEVEL = { TEMPLATE: 0, DATASET: 1 } as const;

const APPLY = `<div class="apply"`;
const MARKUP = ConditionWalk.prototype.markupString.replace(
  APPLY,
  `<div class="tools" data-slot="toolNode"></div>${APPLY}`,
);

/** For metric conditions it also asks where they count, and whether independently of others. */
@scriptClass("zorvquib.fe.ConditionWalk")
export class ConditionWalkWithLevel extends ConditionWalk {
  level!: Pulldown;
  includeExist!: CheckBox;
  toolNode?: HTMLElement;
  /** What the user has chosen for a metric compared with a value. Comparisons of metrics always count in the dataset. */
  _chosen: number = LEVEL.TEMPLATE;
  override layoutConfig?: LayoutConfig = {
    xt: true,
    h: { conditionNode: "auto", walkNode: "100%", toolNode: "auto", applyNode: "auto" },
  };
  override markupString = MARKUP;
  override markupSlots = namedSlots(MARKUP);

  override newChildren(): Props[] {
    const text = "Evaluate this condition independent of other dataset level conditions";
    return [
      ...super.newChildren(),
      configure(Label, { slot: "toolNode", text: desc(13517, "Calculate on") }),
      configure(
        Pulldown,
        {
          alias: "level",
          slot: "toolNode",
          items: [
            { n: desc(13518, "Template level"), v: LEVEL.TEMPLATE },
            { n: desc(13519, "Dataset level"), v: LEVEL.DATASET },
          ],
          onSelectedItemChange: ({ v }) => this.chooseLevel(v),
        },
        // It would get the height of the whole row, with the room around it.
        { ignoreLayout: true },
      ),
      configure(CheckBox, {
        alias: "includeExist",
        slot: "toolNode",
        label: desc(14387, text),
        visible: false,
        cssDisplay: "block",
        onclick: () => this.model?.set("idcsi", this.includeExist.checked),
      }),
    ];
  }

  override initWalk(): void {
    super.initWalk();
    this._chosen = this.condition?.tree?.level ?? LEVEL.TEMPLATE;
    this.updateTools();
  }

  override onmodeledit(event: EditEvent): void {
    super.onmodeledit(event);
    const { et, etWas } = this.model!;
    // Only a condition that was on no metric before begins anew.
    if (et === ET.MQ && !isOnMetric({ et: etWas })) this._chosen = LEVEL.TEMPLATE;
    this.updateTools();
  }

  private chooseLevel(level: number): void {
    if (this.model?.et !== ET.MQ || level === this._chosen) return;
    this._chosen = level;
    this.updateTools();
  }

  private updateTools(): void {
    const { condition, editor, includeExist, level, model, toolNode } = this;
    if (!model || !toolNode) return;
    const isMetric = isOnMetric(model);
    const isMdx = ConditionWalk.isMdxDM(model.m?.did);
    // The editor doesn't show the conditions of the template.
    const isOnlyInDataset = editor?.showLimits === false;
    const isFixed = model.et === ET.MC || isOnlyInDataset;
    toolNode.style.display = isMetric && !this.inRelation && !isMdx ? "" : "none";
    css.toggleClass(toolNode, "unselectable", isFixed);
    level.set("enabled", !isFixed);
    const isInDataset = isOnlyInDataset || (!isMdx && (model.et !== ET.MQ || this._chosen === LEVEL.DATASET));
    const shown = isInDataset ? LEVEL.DATASET : LEVEL.TEMPLATE;
    level.set("selectedIndex", shown);
    if (condition) condition.level = shown;
    includeExist.set("visible", isMetric && isInDataset);
    includeExist.set("checked", !!model.idcsi);
  }
}
