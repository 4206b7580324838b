/** Writes a filter as the server reads it: elements and attributes are named after the members of the nodes. */
import { ET, FN, FNT } from "../../core/locale/exprCodes";
import type { AnyMap } from "../../core/root";
import { string, type XMLOptions } from "../../core/util/string";
import { type Constant, type ExprNode, isGroup } from "./ExprNode";

const WRITTEN = new Set(
  (
    "a a2 a3 agg cc ce cgp conid desc did attId dmt dmy dtp es et expr f flat flt fm fm2 fm3 fn fnt fres gb isp items m m2 " +
    "m3 n nds not pf p r rps st t utgt utp uts v relation applySubExpr useSchema guide rsTp joTp paTp erTp exp joAttrs ph " +
    "idx idc idcsi ucfg node"
  ).split(" "),
);
const FORMATS = new Set(["header_format", "grid_format", "child_header_format", "child_grid_format"]);

const attribute = (value: unknown): string => string.encodeXMLAttribute(String(value ?? "")).replaceAll("'", "&#39;");

/** Property sets with their properties. One that goes back to its default has the value "pru". */
function formatElement(name: string, sets: Record<string, AnyMap> | null): string {
  if (!sets) return "";
  const properties = (set: AnyMap) =>
    Object.entries(set ?? {}).map(([property, value]) => {
      const written = value === "pru" ? "v='' pru=\"1\"" : `v='${attribute(value)}'`;
      return `<pr n='${attribute(property)}' ${written}/>`;
    });
  const elements = Object.entries(sets).map(
    ([set, held]) => `<prs n='${attribute(set)}'>${properties(held).join("")}</prs>`,
  );
  return `<${name}>${elements.join("")}</${name}>`;
}

/** The constants of a percentage, which the server wants with the sign. The record keeps its own. */
const withPercent = (constants: Constant[]): Constant[] =>
  constants.map((constant, index) => {
    const { v } = constant ?? {};
    return index > 1 || string.isEmpty(v) ? constant : { ...constant, v: `${v}`.replace(/%?$/, "%") };
  });

const options: XMLOptions = {
  skipNull: true,
  skipFunctions: true,
  getArrItemName: (name) => name.slice(0, -1),
  isSerializable(name, records, index) {
    const record = records[index];
    const value = record[name];
    // A member without value is as good as none.
    if (value === undefined) return false;
    if (name === "xml") return value ? { att: 'hasXML = "-1"', child: value } : false;
    if (FORMATS.has(name)) return { child: formatElement(name, value) };
    if (name === "cs") {
      if (!value || record.fnt !== FNT.PER) return true;
      const constants = withPercent(value).map((constant) => string.json2xml("c", constant, options));
      return { child: `<cs>${constants.join("")}</cs>` };
    }
    if (name === "c2" || name === "c3") {
      return record.et === ET.MC && (record.fn === FN.BETWEEN || record.fn === FN.NOT_BETWEEN);
    }
    return WRITTEN.has(name);
  },
};

/** The root is always a group that is not negated. */
export function filterXml(node?: ExprNode | null): string {
  const isRoot = node && isGroup(node) && node.fn !== FN.NOT && !node.not;
  const root = isRoot ? node : { et: ET.ANDOR, fn: FN.AND, nds: node ? [node] : [] };
  return `<exp>${string.json2xml("nd", root, options)}</exp>`;
}
