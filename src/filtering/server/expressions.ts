/** Trees of conditions, as the server reads them. */
import { type Props, scriptClass } from "../../core/classes";
import { DTP, ET, FN, FNT } from "../../core/locale/exprCodes";
import { Obj } from "../../core/Obj";
import type { XMLBuilder } from "../../core/util/xml";
import { EnumNodeType, isJoining } from "./enumerations";
import type { WebAttribute, WebAttributeForm } from "./WebOI";

/** The server's code; some come as text. */
type Code = number | string;

@scriptClass("zorvquib.zorv.WebNode")
export class WebNode extends Obj {
  /** Kind of the condition, of the node, how it counts in a metric's level, and of its data. */
  exprType: Code = 0;
  nodeType: Code = 0;
  dimType: Code = 1;
  dataType: Code = -1;
  childNodes?: WebNode[];
  parentNode?: WebNode;

  getChildCount(): number {
    return this.childNodes?.length ?? 0;
  }

  appendChild(child?: WebNode | null): void {
    if (child) this.place(child, () => this.getChildCount());
  }

  insertBefore(child?: WebNode | null, reference?: WebNode | null): void {
    this.placeAt(child, reference, 0);
  }

  insertAfter(child?: WebNode | null, reference?: WebNode | null): void {
    this.placeAt(child, reference, 1);
  }

  replaceChild(child?: WebNode | null, old?: WebNode | null): void {
    if (!child || !old || child === old || !this.childNodes?.includes(old)) return;
    this.placeAt(child, old, 0);
    this.removeChild(old);
  }

  removeChild(child: WebNode): void {
    child.parentNode = undefined;
    const at = this.childNodes?.indexOf(child) ?? -1;
    if (at >= 0) this.childNodes!.splice(at, 1);
  }

  buildShortXML(builder: XMLBuilder): void {
    builder.addChild("nd").addAttribute("et", this.exprType).addAttribute("nt", this.nodeType);
    builder.addAttribute("dmt", this.dimType).addAttribute("ddt", this.dataType);
    for (const child of this.childNodes ?? []) child.buildShortXML(builder);
    this.buildTypeSpecificShortXML(builder);
    builder.closeElement();
  }

  buildTypeSpecificShortXML(_builder: XMLBuilder): void {}

  private placeAt(child: WebNode | null | undefined, reference: WebNode | null | undefined, offset: 0 | 1): void {
    if (!child || !reference || child === reference || !this.childNodes?.includes(reference)) return;
    this.place(child, () => this.childNodes!.indexOf(reference) + offset);
  }

  /** The place is looked for when the child has left its former one. */
  private place(child: WebNode, find: () => number): void {
    child.parentNode?.removeChild(child);
    child.parentNode = this;
    this.childNodes ??= [];
    this.childNodes.splice(find(), 0, child);
  }
}

@scriptClass("zorvquib.zorv.WebOperatorNode")
export class WebOperatorNode extends WebNode {
  override nodeType: Code = EnumNodeType.NodeOperator;
  func: Code = 0;
  funcType: Code = FNT.DEF;
  /** XML of the operator's properties. */
  property = "";

  override buildTypeSpecificShortXML(builder: XMLBuilder): void {
    builder.addChild("op").addAttribute("fnt", this.func).closeElement();
    if (this.property) builder.addChild("prs").addRawXML(this.property).closeElement();
  }
}

/** A form of an attribute. */
@scriptClass("zorvquib.zorv.WebFormShortcutNode")
export class WebFormShortcutNode extends WebNode {
  override nodeType: Code = EnumNodeType.NodeFormShortcut;
  attribute?: WebAttribute;
  form?: WebAttributeForm;

  override buildTypeSpecificShortXML(builder: XMLBuilder): void {
    this.attribute?.buildShortObjectElt(builder);
    this.form?.buildShortObjectElt(builder);
  }
}

/** A date, a time, or both. */
@scriptClass("zorvquib.zorv.WebTimeNode")
export class WebTimeNode extends WebNode {
  override nodeType: Code = EnumNodeType.NodeTime;
  value = "";

  override buildTypeSpecificShortXML(builder: XMLBuilder): void {
    builder.addText(this.value);
  }
}

@scriptClass("zorvquib.zorv.WebConstantNode")
export class WebConstantNode extends WebNode {
  override nodeType: Code = EnumNodeType.NodeConstant;
  value = "";
  /** Its data type. */
  type: Code = -1;

  override buildTypeSpecificShortXML(builder: XMLBuilder): void {
    builder.addChild("cst").addAttribute("ddt", this.type).addText(this.value).closeElement();
  }
}

const TIMES: readonly number[] = [DTP.DATE, DTP.TIME, DTP.TIMESTAMP];

/** By default its root joins the conditions below with "and". The nodes that it makes end with it. */
@scriptClass("zorvquib.zorv.WebExpression")
export class WebExpression extends Obj {
  declare rootNode: WebNode;

  override init(props?: Props): void {
    super.init(props);
    this.rootNode ??= this.addDisposable(new WebOperatorNode({ exprType: ET.ANDOR, funcType: FNT.DEF, func: FN.AND }));
  }

  createOperatorNode(exprType: Code, func: Code, parent?: WebNode): WebOperatorNode {
    const node = this.add(new WebOperatorNode({ exprType }), parent);
    node.set("func", func);
    return node;
  }

  createFormShortcutNode(attribute: WebAttribute, form: WebAttributeForm, parent?: WebNode): WebFormShortcutNode {
    return this.add(new WebFormShortcutNode({ attribute, form }), parent);
  }

  createConstantNode(value: string, type: Code, parent?: WebNode): WebConstantNode {
    return this.add(new WebConstantNode({ value, type }), parent);
  }

  createTimeNode(value: string, parent?: WebNode): WebTimeNode {
    return this.add(new WebTimeNode({ value }), parent);
  }

  createValueNode(value: string, type: Code, parent?: WebNode): WebNode {
    const isTime = TIMES.includes(Number(type));
    return isTime ? this.createTimeNode(value, parent) : this.createConstantNode(value, type, parent);
  }

  /** Compares an attribute's form with a value. Further values go below the node that it answers. */
  newAQSubExpression(
    attribute: WebAttribute,
    form: WebAttributeForm,
    func: number,
    type: Code,
    value: string,
  ): WebOperatorNode {
    const node = this.createOperatorNode(ET.AQ, func < 0 ? FN.EQUAL : func);
    this.createFormShortcutNode(attribute, form, node);
    this.createValueNode(value, type, node);
    return node;
  }

  buildShortXML(builder: XMLBuilder): void {
    builder.addChild("exp");
    (this.onlyCondition ?? this.rootNode)?.buildShortXML(builder);
    builder.closeElement();
  }

  /** A single condition needs nothing to join it. */
  private get onlyCondition(): WebNode | undefined {
    const { nodeType, exprType, childNodes, func } = this.rootNode as WebOperatorNode;
    const isBranch = Number(nodeType) === EnumNodeType.NodeOperator && Number(exprType) === ET.ANDOR;
    return isBranch && childNodes?.length === 1 && isJoining(func) ? childNodes[0] : undefined;
  }

  private add<T extends WebNode>(node: T, parent: WebNode = this.rootNode): T {
    parent.appendChild(node);
    return this.addDisposable(node);
  }
}
