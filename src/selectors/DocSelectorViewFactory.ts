/** Makes the selectors of documents, each by the style of its definition. */

import { type Class, DynamicClassFactory, scriptClass } from "../core/classes";
import { Obj } from "../core/Obj";
import { walk, zorvquib } from "../core/root";
import { toInteger } from "../core/util/number";
import { SELECTOR_STYLES, type UnitNode } from "../models/document";
import { _IsThresholdConditionTarget } from "../widgets/mixins/_IsThresholdConditionTarget";
import { _DocActionSelector } from "./_DocActionSelector";
import "./AttrQualDocSelector";
import { styleOf } from "./choice";
import { CONTROL, type DocSelector } from "./DocSelector";
import "./ListDocSelector";
import "./MetricQualDocSelector";
import "./SearchBoxDocSelector";
import "./TextBoxDocSelector";
import "./VisDocSelector";

@scriptClass("zorvquib.DocSelectorViewFactory")
export class DocSelectorViewFactory extends Obj {
  /** Style → name of the selector's class in the root namespace. */
  static CLASS_MAP: Record<number | "default", string> = {
    default: "ListDocSelector",
    [SELECTOR_STYLES.METRIC_SLIDER]: "MetricSliderDocSelector",
    [SELECTOR_STYLES.METRIC_QUAL]: "MetricQualDocSelector",
    [SELECTOR_STYLES.SEARCH_BOX]: "SearchBoxDocSelector",
    [SELECTOR_STYLES.TEXT_BOX]: "TextBoxDocSelector",
    [SELECTOR_STYLES.ATTR_QUAL]: "AttrQualDocSelector",
    [SELECTOR_STYLES.VISUALIZATION]: "VisDocSelector",
  };

  getDocSelectorClass(_model: unknown, { defn = {} }: UnitNode): Class<DocSelector> {
    const { CLASS_MAP } = DocSelectorViewFactory;
    const Selector = walk(CLASS_MAP[styleOf(defn)] ?? CLASS_MAP.default, zorvquib);
    if (toInteger(defn.ct) !== CONTROL.ACTION) return Selector;
    const members = { scriptClass: "zorvquib.DocActionXSelector" };
    return DynamicClassFactory.newComponent(Selector, [_DocActionSelector, _IsThresholdConditionTarget], members);
  }

  newDocSelector(model: unknown, node: UnitNode): DocSelector {
    const Selector = this.getDocSelectorClass(model, node);
    return new Selector({ id: node.id, node, model });
  }
}

@scriptClass("zorvquib.android.DocSelectorViewFactory")
export class MobileDocSelectorViewFactory extends DocSelectorViewFactory {}
