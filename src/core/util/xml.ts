/**
 * Builds XML for the server. The form is fixed, since the server reads it: a blank after every element name and every
 * attribute, always an end tag, and in an element first the text, then the raw XML, then the children.
 */
import { scriptClass } from "../classes";
import { Base } from "../Obj";
import { zorvquib } from "../root";
import { StringBuffer } from "./StringBuffer";
import { string } from "./string";

/** Attributes that hold numeric codes; they are written as they are. */
const CODES = new Set(["et", "nt", "dmt", "ddt", "fnt", "tp", "stp"]);

type Value = string | number | boolean | null | undefined;
const encode = (value: Value): string => string.escape4HTMLText(String(value));

@scriptClass("zorvquib._XMLNode")
export class _XMLNode extends Base {
  nodeName: string | null = null;
  attributes?: Record<string, Value>;
  children?: _XMLNode[];
  parent?: _XMLNode;
  text?: Value;
  rawXML?: string | null;

  addChild(nodeName: string): _XMLNode {
    return this.appendNode(new _XMLNode({ nodeName }));
  }

  appendNode<T extends _XMLNode | null | undefined>(node: T): T {
    if (node) {
      (this.children ??= []).push(node);
      node.parent = this;
    }
    return node;
  }

  /** An attribute without value is not written. */
  addAttribute(name: string | null | undefined, value: Value): this {
    if (name != null) (this.attributes ??= Object.create(null) as Record<string, Value>)[name] = value;
    return this;
  }

  addText(text: Value): this {
    this.text = this.text == null ? text : `${this.text}${text}`;
    return this;
  }

  addRawXML(xml: string): this {
    this.rawXML = this.rawXML == null ? xml : this.rawXML + xml;
    return this;
  }

  getXMLString(): string {
    return this.buildXMLString().toString();
  }

  buildXMLString(buffer = new StringBuffer()): StringBuffer {
    buffer.append(`<${this.nodeName} `);
    for (const name in this.attributes) {
      const value = this.attributes[name];
      if (value != null) buffer.append(`${name}="${CODES.has(name) ? value : encode(value)}" `);
    }
    buffer.append(">");
    if (this.text != null) buffer.append(encode(this.text));
    buffer.append(this.rawXML);
    for (const child of this.children ?? []) child?.buildXMLString?.(buffer);
    return buffer.append(`</${this.nodeName}>`);
  }
}

/** Writes a document from the top down: what is added goes to the current element. */
@scriptClass("zorvquib.XMLBuilder")
export class XMLBuilder {
  root: _XMLNode | null = null;
  currentNode?: _XMLNode | null;

  addChild(name: string): this {
    return this.appendNode(new _XMLNode({ nodeName: name }));
  }

  /** Adds an element with all it holds, and makes it the current one. */
  appendNode(node: _XMLNode | null | undefined): this {
    if (this.root) return this.withCurrent((current) => (this.currentNode = current.appendNode(node)));
    this.root = this.currentNode = node ?? null;
    return this;
  }

  addAttribute(name: string | null | undefined, value: Value): this {
    return this.withCurrent((current) => current.addAttribute(name, value));
  }

  addText(text: Value): this {
    return this.withCurrent((current) => current.addText(text));
  }

  addRawXML(xml: string): this {
    return this.withCurrent((current) => current.addRawXML(xml));
  }

  /** Goes back to the element around the current one. */
  closeElement(): this {
    return this.withCurrent((current) => (this.currentNode = current.parent));
  }

  toString(): string {
    return this.root?.getXMLString() ?? "";
  }

  private withCurrent(work: (current: _XMLNode) => unknown): this {
    if (this.currentNode) work(this.currentNode);
    else zorvquib.alert("no root node");
    return this;
  }
}
