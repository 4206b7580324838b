/** Makes the selectors of documents, each by the style of its definition. */

import { type Class, DynamicClassFactory, scriptClass } from "../core/classes";
import { Obj } from "../core/Obj";
import { toInteger } from "../core/util/number";
import { SELECTOR_STYLES, type UnitNode } from "../models/document";
import { _IsThresholdConditionTarget } from "../widgets/mixins/_IsThresholdConditionTarget";
import { _DocActionSelector } from "./_DocActionSelector";
import { AttrQualDocSelector } from "./AttrQualDocSelector";
import { styleOf } from "./choice";
import { CONTROL, type DocSelector } from "./DocSelector";
import { ListDocSelector } from "./ListDocSelector";
import { MetricQualDocSelector, MetricSliderDocSelector } from "./MetricQualDocSelector";
import { SearchBoxDocSelector } from "./SearchBoxDocSelector";
import { TextBoxDocSelector } from "./TextBoxDocSelector";
import { VisDocSelector } from "./VisDocSelector";

/** Those of the other styles list elements. */
const CLASS_MAP: Record<number, Class<DocSelector>> = {
  [SELECTOR_STYLES.METRIC_SLIDER]: MetricSliderDocSelector,
  [SELECTOR_STYLES.METRIC_QUAL]: MetricQualDocSelector,
  [SELECTOR_STYLES.SEARCH_BOX]: SearchBoxDocSelector,
  [SELECTOR_STYLES.TEXT_BOX]: TextBoxDocSelector,
  [SELECTOR_STYLES.ATTR_QUAL]: AttrQualDocSelector,
  [SELECTOR_STYLES.VISUALIZATION]: VisDocSelector,
};

@scriptClass("zorvquib.android.DocSelectorViewFactory")
export class DocSelectorViewFactory extends Obj {
  getDocSelectorClass(_model: unknown, { defn = {} }: UnitNode): Class<DocSelector> {
    const Selector = CLASS_MAP[styleOf(defn)] ?? ListDocSelector;
    if (toInteger(defn.ct) !== CONTROL.ACTION) return Selector;
    const members = { scriptClass: "zorvquib.DocActionXSelector" };
    return DynamicClassFactory.newComponent(Selector, [_DocActionSelector, _IsThresholdConditionTarget], members);
  }

  newDocSelector(model: unknown, node: UnitNode): DocSelector {
    const Selector = this.getDocSelectorClass(model, node);
    return new Selector({ id: node.id, node, model });
  }
}
