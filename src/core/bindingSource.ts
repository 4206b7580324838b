/**
 * The source texts of bindings. A text is read by a small grammar into an operation on the binding's owner, and the
 * paths in it say which objects the binding follows.
 */
import { all } from "./registry";

/** Members to step through, from the owner or from the registered object of that id. */
export interface Path {
  id?: string;
  members: readonly string[];
}
export type Read = (owner: any) => any;

const PATH = String.raw`\b(?:this|zorvquib\.all)(?:\.[\w$]+|\[(?:\d+|'[\w-]+'|"[\w-]+")\])+`;
const TOKEN = new RegExp(String.raw`\s*(${PATH}|&&|\|\||[!=]=|[!()]|\[\s*\]|(?:\d+|true)\b)\s*`, "y");

function toPath(text: string): Path {
  const [start, ...members] = text.match(/[\w$-]+/g)!;
  return start === "this" ? { members } : { id: members[1], members: members.slice(2) };
}

/** The paths in a text. One that another one passes through is left out: following the longer one covers it. */
export function pathsIn(text: string): Path[] {
  const paths = new Map<string, Path>();
  for (const [match] of text.matchAll(new RegExp(PATH, "g"))) {
    const path = toPath(match);
    paths.set(`${path.id ?? ""}:${path.members.join(".")}.`, path);
  }
  const keys = [...paths.keys()];
  return keys
    .filter((key) => !keys.some((longer) => longer !== key && longer.startsWith(key)))
    .map((key) => paths.get(key)!);
}

/** Operators from the loosest to the tightest. */
const LEVELS: ReadonlyMap<string, (left: Read, right: Read) => Read>[] = [
  new Map([["||", (left, right) => (owner: any) => left(owner) || right(owner)]]),
  new Map([["&&", (left, right) => (owner: any) => left(owner) && right(owner)]]),
  new Map([
    // biome-ignore lint/suspicious/noDoubleEquals: a number equals the text that spells it.
    ["==", (left, right) => (owner: any) => left(owner) == right(owner)],
    // biome-ignore lint/suspicious/noDoubleEquals: as above.
    ["!=", (left, right) => (owner: any) => left(owner) != right(owner)],
  ]),
];

/**
 * Reads an expression: paths, `true`, whole numbers, `[]`, `!`, `==`, `!=`, `&&`, `||` and parentheses. The operation
 * fails where a path passes through an absent object.
 */
export function compile(text: string): Read {
  const fail = () => new Error(`Unreadable binding source: ${text}`);
  const tokens: string[] = [];
  for (TOKEN.lastIndex = 0; TOKEN.lastIndex < text.length; ) {
    const token = TOKEN.exec(text)?.[1];
    if (!token) throw fail();
    tokens.push(token);
  }
  let at = 0;

  function binary(level: number): Read {
    const operators = LEVELS[level];
    if (!operators) return operand();
    let left = binary(level + 1);
    for (let join = operators.get(tokens[at]!); join; join = operators.get(tokens[at]!)) {
      at++;
      left = join(left, binary(level + 1));
    }
    return left;
  }

  function operand(): Read {
    const token = tokens[at++] ?? "";
    if (token === "!") {
      const negated = operand();
      return (owner) => !negated(owner);
    }
    if (token === "(") {
      const inner = binary(0);
      if (tokens[at++] !== ")") throw fail();
      return inner;
    }
    if (token === "true") return () => true;
    if (token[0] === "[") return () => [];
    if (/^\d/.test(token)) return () => Number(token);
    if (!/^\w/.test(token)) throw fail();
    const { id, members } = toPath(token);
    return (owner) => {
      let found = id ? all[id] : owner;
      for (const member of members) found = found[member];
      return found;
    };
  }

  const read = binary(0);
  if (at < tokens.length) throw fail();
  return read;
}
