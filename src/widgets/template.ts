/**
 * Markup templates. A template is parsed once; every widget gets a copy of its elements with the widget's values put
 * in, which is several times faster than parsing the markup for each.
 *
 * "{@path}" inserts a member's value as markup, "{@en@path}" as text; inside a quoted attribute both are the
 * attribute's value. "zorvAttach:click,dblclick" in a start tag sends these events of the element to the widget.
 */
import { walk, zorvquib } from "../core/root";
import { string } from "../core/util/string";

interface Placeholder {
  path: string;
  encoded: boolean;
}
type Part = string | Placeholder;

/** What one element or text of the template gets from the widget. */
interface Spot {
  /** The child positions that lead from the root to the node. */
  steps: number[];
  attributes?: { name: string; parts: Part[] }[];
  events?: string[];
  /** For a text: its pieces, literal ones as plain text. */
  text?: Part[];
}

interface Template {
  root: ChildNode;
  spots: Spot[];
}

/** A placeholder that stands for whole attributes: it is filled in as text before the markup is parsed. */
interface LoosePlaceholder {
  placeholder: Placeholder;
  start: number;
  end: number;
}

const PLACEHOLDER = /\{@(en@)?([^}]+)\}/g;
const EVENTS = /zorvAttach:(,*\w[\w,]*)/g;
/** Marks a placeholder's number in the parsed markup. */
const MARK = /\uE000(\d+)\uE001/;
const mark = (index: number) => `\uE000${index}\uE001`;

const parser = document.createElement("template");
/** Templates that differ by data only would fill the memory: the table is emptied when it gets this large. */
const MOST_TEMPLATES = 2000;
const templates = new Map<string, Template | LoosePlaceholder | null>();

let touchApp: boolean | undefined;
/** A touch app hears no mouse events, and its clicks arrive as "touchend". Decided once for the page's life. */
export function isTouchApp(): boolean {
  touchApp ??= (globalThis as any).zorvApp?.isTouchApp?.() === true;
  return touchApp;
}

function eventNames(list: string): string[] {
  const names = list.split(",").filter(Boolean);
  if (!isTouchApp()) return names;
  return names.filter((name) => !name.includes("mouse")).map((name) => (name === "click" ? "touchend" : name));
}

function valueFor({ path }: Placeholder, source: object): any {
  let value: unknown;
  try {
    value = walk(path, source);
  } catch {
    // a member that fails counts as absent
  }
  return value ?? "";
}

/**
 * Puts marks in place of the placeholders: a comment for content, a text inside a quoted attribute. One that stands
 * for whole attributes can't be marked; then the answer is where it is.
 */
function markPlaceholders(markup: string): LoosePlaceholder | { marked: string; placeholders: Placeholder[] } {
  const placeholders: Placeholder[] = [];
  let marked = "";
  let quote = "";
  let inTag = false;
  let at = 0;
  const copy = (end: number) => {
    for (const char of markup.slice(at, end)) {
      if (quote) {
        if (char === quote) quote = "";
      } else if (inTag) {
        if (char === ">") inTag = false;
        else if (char === '"' || char === "'") quote = char;
      } else if (char === "<") inTag = true;
    }
    marked += markup.slice(at, end);
  };
  for (const match of markup.matchAll(PLACEHOLDER)) {
    copy(match.index);
    at = match.index + match[0].length;
    const placeholder = { path: match[2]!, encoded: !!match[1] };
    if (inTag && !quote) return { placeholder, start: match.index, end: at };
    const text = mark(placeholders.push(placeholder) - 1);
    marked += quote ? text : `<!--${text}-->`;
  }
  copy(markup.length);
  return { marked, placeholders };
}

function compile({ marked, placeholders }: { marked: string; placeholders: Placeholder[] }): Template | null {
  // Numbered, since a start tag keeps one attribute of a name.
  let count = 0;
  parser.innerHTML = marked.replace(EVENTS, (_, names) => ` zorvattach${count++}="${eventNames(names)}" `);
  const parsed = parser.content.firstChild;
  if (!parsed) return null;
  const root = document.importNode(parsed, true);
  parser.innerHTML = "";

  const partsOf = (text: string): Part[] =>
    text
      .split(MARK)
      .map((piece, index) => (index % 2 ? placeholders[Number(piece)]! : piece))
      .filter(Boolean);
  const spots: Spot[] = [];
  const visit = (node: Node, steps: number[]) => {
    if (node instanceof Element) {
      const spot: Spot = { steps };
      for (const { name, value } of [...node.attributes]) {
        if (name.startsWith("zorvattach")) {
          if (value) (spot.events ??= []).push(...value.split(","));
          node.removeAttribute(name);
        } else if (MARK.test(value)) {
          const parts = partsOf(value);
          (spot.attributes ??= []).push({ name, parts });
          // The copy starts with what the attribute is when every value is empty.
          const rest = parts.filter((part) => typeof part === "string").join("");
          if (rest.trim() || !["id", "class", "style"].includes(name)) node.setAttribute(name, rest);
          else node.removeAttribute(name);
        }
      }
      if (spot.attributes || spot.events) spots.push(spot);
    }
    joinMarkedTexts(node);
    [...node.childNodes].forEach((child, index) => {
      if (child instanceof Text) {
        const text = child.data.replace(/<!--(\uE000\d+\uE001)-->/g, "$1");
        if (MARK.test(text)) {
          spots.push({ steps: [...steps, index], text: partsOf(text) });
          child.data = "";
        }
      } else visit(child, [...steps, index]);
    });
  };
  visit(root, []);
  return { root, spots };
}

/** Makes one text of the marks that stand side by side and of the texts between them. */
function joinMarkedTexts(parent: Node) {
  for (const child of [...parent.childNodes]) {
    if (!(child instanceof Comment) || !MARK.test(child.data)) continue;
    let text = child.data;
    const { previousSibling: before, nextSibling: after } = child;
    if (before instanceof Text) {
      text = before.data + text;
      before.remove();
    }
    if (after instanceof Text) {
      text += after.data;
      after.remove();
    }
    child.replaceWith(text);
  }
}

/** What an attribute holds when the value is written into its markup: entities are read, nothing ends it early. */
function attributeValue(value: string): string {
  if (!value.includes("&")) return value;
  parser.innerHTML = `<i title="${value.replaceAll('"', "&#34;")}"></i>`;
  return (parser.content.firstChild as HTMLElement).title;
}

function fillAttribute(node: Element, { name, parts }: { name: string; parts: Part[] }, source: object) {
  let filled = false;
  let value = "";
  for (const part of parts) {
    if (typeof part === "string") value += part;
    else {
      const own = valueFor(part, source);
      if (own === "") continue;
      value += part.encoded ? own : attributeValue(String(own));
      filled = true;
    }
  }
  if (!filled) return;
  if (name === "id") node.id = value;
  else if (name === "class") node.className = value;
  else node.setAttribute(name, value);
}

function fillText(node: Text, parts: Part[], source: object) {
  let text = "";
  let isMarkup = false;
  for (const part of parts) {
    if (typeof part === "string") text += part;
    else {
      const value = String(valueFor(part, source));
      isMarkup ||= part.encoded ? /[\n\r]/.test(value) : /[<&]/.test(value);
      text += value;
    }
  }
  if (isMarkup) {
    parser.innerHTML = parts
      .map((part) => {
        if (typeof part === "string") return string.encodeHtmlString(part, true, true);
        const value = valueFor(part, source);
        return part.encoded ? string.encodeHtmlString(value, true) : value;
      })
      .join("");
    node.replaceWith(document.importNode(parser.content, true));
  } else if (text) node.data = text;
  // An empty text would count as a child of its element.
  else node.remove();
}

/** The listener that hands an element's event to its widget. Added to an element twice it still runs once. */
export function hear(this: Element, event: Event) {
  let at: any = this;
  while (at && at.zorvquibId == null) at = at.parentNode;
  if (at) zorvquib.dom.captureDomEvent(at.zorvquibId, event.type, window, event);
}

/** Builds the first element of the markup with the source's values in it, or nothing for an empty template. */
export function build(markup: string, source: object): HTMLElement | undefined {
  let template = templates.get(markup);
  if (template === undefined) {
    const marks = markPlaceholders(markup);
    template = "start" in marks ? marks : compile(marks);
    if (templates.size >= MOST_TEMPLATES) templates.clear();
    templates.set(markup, template);
  }
  if (!template) return undefined;
  if ("start" in template) {
    const value = String(valueFor(template.placeholder, source)).replaceAll("{@", "{&#64;");
    return build(markup.slice(0, template.start) + value + markup.slice(template.end), source);
  }
  const root = template.root.cloneNode(true) as HTMLElement;
  // All nodes are found before the first one is filled, since filling may change how many children there are.
  const nodes = template.spots.map(({ steps }) => {
    let node: Node = root;
    for (const step of steps) node = node.childNodes[step]!;
    return node;
  });
  template.spots.forEach(({ attributes, events, text }, index) => {
    const node = nodes[index] as any;
    if (text) fillText(node, text, source);
    if (attributes) for (const attribute of attributes) fillAttribute(node, attribute, source);
    if (events) for (const name of events) node.addEventListener(name, hear);
  });
  return root;
}
