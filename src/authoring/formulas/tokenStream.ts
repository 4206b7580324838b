/** The form in which formulas travel: a list of tokens between two markers, in which typed text is one token a run. */
import { string } from "../../core/util/string";
import { brackets, type FormulaObject, formText, isAttribute, type Token, TYPE, textOf } from "./tokens";

export interface TokenList {
  items?: Token[] | null;
  [member: string]: any;
}

/** How a derived attribute names itself in its formula, and the form that this means. */
const SELF = "This@ID";
const SELF_FORM = { exv: "45C11FA478E745FEA08D781CEA190FE5", extp: 8 };

const WRITTEN = new Set(["items", "v", "tp", "lv", "oi", "n", "did", "t", "st", "exv", "extp", "asc", "vtp"]);

const isStart = ({ tp }: Token): boolean => Number(tp) === TYPE.START || Number(tp) === TYPE.OTHER_START;
const isEnd = ({ tp }: Token): boolean => Number(tp) === TYPE.END;

/** Frames the tokens and joins what was typed, for the server to read. The given tokens stay as they are. */
export function postprocessTokenStream(list: TokenList): TokenList {
  const items: Token[] = [{ v: "!", tp: TYPE.START, lv: 4, sta: 2 }];
  // Blanks alone are no token: they begin the next text.
  let typed = "";
  const flush = () => {
    if (!typed.trim()) return;
    items.push({ v: typed, tp: TYPE.TEXT, lv: 1 });
    typed = "";
  };
  for (const token of list.items ?? []) {
    if (isStart(token) || isEnd(token)) continue;
    const text = textOf(token);
    if (token.isNew && !token.oi) {
      typed += text;
      continue;
    }
    flush();
    if (text.includes(SELF)) {
      const { oi: _known, ...rest } = token;
      items.push({ ...rest, v: text.replace(`[${SELF}]`, SELF), ...SELF_FORM });
    } else items.push(token);
  }
  flush();
  items.push({ v: "", tp: TYPE.END, lv: 4, sta: 2 });
  return { items };
}

/** Makes a list that the server has sent ready to be edited, in place. */
export function preprocessTokenStream<T extends TokenList>(list: T): T {
  const { items } = list;
  if (!items) return list;
  if (items.length && isEnd(items.at(-1)!)) items.pop();
  if (items.length && isStart(items[0]!)) items.shift();
  for (const token of items) {
    if (textOf(token).includes(SELF)) Object.assign(token, SELF_FORM, { oi: { n: "This", did: "This", t: 12 } });
  }
  return list;
}

export function getTokenStreamXML(list: TokenList): string {
  return string.json2xml("tknstrm", postprocessTokenStream(list), {
    isSerializable: (name, records, index) => WRITTEN.has(name) && records[index][name] != null,
    getArrItemName: () => "tkn",
  });
}

/** The token for an object that is put into a formula. An attribute with several forms waits for one of them. */
export function prepareInsertToken(object: FormulaObject): Token {
  const token: Token = { v: brackets(object.n), oi: object, isNew: true };
  if (!isAttribute(object)) return token;
  token.ift = true;
  const forms = (object.fs ?? []).filter(({ obf }) => obf || object.da);
  const [form] = forms;
  if (!form || forms.length > 1) token.v = formText(object);
  else Object.assign(token, { v: formText(object, form.fnm), exv: form.fid, extp: 8 });
  return token;
}
