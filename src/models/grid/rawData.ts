/** The whole table of a grid in the shapes that chart code wants: rows, rows with details, or a tree of elements. */
import { string } from "../../core/util/string";
import type { GridData, TitleElement } from "../gridData";
import type { GridReader, Headers } from "./GridReader";

export const RAW_DATA_FORMAT = { TREE: 1, ROWS: 2, ROWS_ADV: 3 } as const;

export interface RawDataOptions {
  /** Fewer rows or metrics than this are an error; 1 by default. */
  minAttribute?: number;
  minMetric?: number;
  /** Texts arrive encoded for markup; decode them. */
  needDecode?: boolean;
  /** Name titles and metrics beside their elements and values. */
  hasTitleName?: boolean;
  /** Add what a selection of the row, or of one of its elements, consists of. */
  hasSelection?: boolean;
  /** Add the colour and text of the threshold that applies. */
  hasThreshold?: boolean;
  /** Attributes whose elements colour the row. */
  colorByInfo?: { id: string }[];
  /** Tree: names of the members for a node's name and children, and how many header positions become levels. */
  descKey?: string;
  childrenKey?: string;
  nestedLevel?: number;
}

type Selector = Record<string, { n: string; id: string }[]>;

/** Keyed by names and ids from outside. */
const record = <T>(): Record<string, T> => Object.create(null);

/** One table under one set of options. */
class Extract {
  readonly rows: number;
  readonly metrics: TitleElement[];
  readonly colored: Set<string>;

  constructor(
    private readonly reader: GridReader,
    readonly options: RawDataOptions,
  ) {
    const { minAttribute = 1, minMetric = 1, colorByInfo = [] } = options;
    this.rows = reader.getTotalRows();
    this.metrics = this.data.gts?.col?.[0]?.es ?? [];
    this.colored = new Set(colorByInfo.map(({ id }) => id));
    if (this.rows < minAttribute || this.metrics.length < minMetric) throw "Error";
  }

  get data(): GridData {
    return this.reader.data;
  }

  text(given = ""): string {
    return this.options.needDecode ? string.decodeHtmlString(given) : given;
  }

  headers(row: number): Headers {
    return this.reader.getRowHeaders(row);
  }

  /** The value records of a row, one for each metric; `nameKey` is the member that holds the metric's name. */
  values(row: number, nameKey: string) {
    const { hasThreshold, hasTitleName } = this.options;
    return this.metrics.map((metric, column) => {
      const value = this.value(row, column);
      const ti = this.data.gvs?.items?.[row]?.items?.[column]?.ti;
      const threshold = hasThreshold && ti != null ? this.data.th?.[column]?.[Number(ti)] : undefined;
      if (threshold) value.threshold = { fillColor: threshold.fillclr, text: threshold.n };
      if (hasTitleName) value[nameKey] = this.text(metric.n);
      return value;
    });
  }

  value(row: number, column: number): Record<string, any> {
    const { v, rv } = this.data.gvs?.items?.[row]?.items?.[column] ?? {};
    return { v: this.text(v), rv };
  }
}

function asRows(extract: Extract) {
  return Array.from({ length: extract.rows }, (_, row) => {
    const made = record<unknown>();
    const headers = extract.headers(row);
    for (let position = 0; position < headers.size(); position++) {
      const header = headers.getHeader(position)!;
      if (header.getFormIndex() == null) made[extract.text(header.t?.n)] = extract.text(header.getName());
    }
    extract.metrics.forEach((metric, column) => {
      made[extract.text(metric.n)] = extract.value(row, column);
    });
    return made;
  });
}

const selectorOf = (n: string, tid: string, eid: string) => ({ n, tid, eid, isSelectAttr: true });

function asDetailedRows(extract: Extract) {
  const { hasTitleName, hasSelection } = extract.options;
  return Array.from({ length: extract.rows }, (_, row) => {
    const headers = extract.headers(row);
    const selector: Selector = record();
    const colors: string[] = [];
    const cells = Array.from({ length: headers.size() }, (_, position) => {
      const header = headers.getHeader(position)!;
      const tid = header.t?.id ?? "";
      const id = header.getElementId();
      const name = extract.text(header.getName());
      if (hasSelection) selector[tid] = [{ n: name, id }];
      if (extract.colored.has(tid)) colors.push(id);
      return {
        name,
        ...(hasTitleName && { tname: extract.text(header.t?.n) }),
        ...(hasSelection && { attributeSelector: selectorOf(name, tid, id) }),
      };
    });
    return {
      headers: cells,
      values: extract.values(row, "name"),
      ...(extract.colored.size && { colorInfo: colors }),
      ...(hasSelection && { metricSelector: selector }),
    };
  });
}

function asTree(extract: Extract) {
  const { descKey = "name", childrenKey = "children", hasTitleName, hasSelection } = extract.options;
  const { nestedLevel = Number.POSITIVE_INFINITY } = extract.options;
  const root: Record<string, any> = { [descKey]: "root" };
  /** Node → element id → its first child with that element. */
  const childrenOf = new Map<object, Map<string, Record<string, any>>>();
  let colors: string[] = [];

  for (let row = 0; row < extract.rows; row++) {
    const headers = extract.headers(row);
    const selector: Selector = record();
    let node = root;
    let position = 0;
    for (let isLeaf = false; !isLeaf; ) {
      const header = headers.getHeader(position);
      const tid = header?.t?.id ?? "";
      const eid = header?.getElementId() ?? "";
      if (extract.colored.has(tid)) colors.push(eid);
      // The cells that follow under the same id show other forms of this element.
      const names = [header?.getName()];
      let next = headers.getHeader(++position);
      for (; next && tid && next.t?.id === tid; next = headers.getHeader(++position)) names.push(next.getName());
      const name = extract.text(names.filter((one) => one).join(" "));

      node[childrenKey] ??= [];
      let known = childrenOf.get(node);
      if (!known) childrenOf.set(node, (known = new Map()));
      let child = known.get(eid);
      if (!child || position >= nestedLevel) {
        child = {
          _eid: eid,
          [descKey]: name,
          ...(hasTitleName && { tname: extract.text(header?.t?.n) }),
          ...(hasSelection && { attributeSelector: selectorOf(name, tid, eid) }),
        };
        node[childrenKey].push(child);
        if (!known.has(eid)) known.set(eid, child);
      }
      if (hasSelection && header) selector[tid] = [{ n: name, id: eid }];
      node = child;
      isLeaf = !next || position >= nestedLevel;
    }

    const { v, rv } = extract.value(row, 0);
    Object.assign(node, { value: rv, formattedValue: v, values: extract.values(row, descKey) });
    if (extract.colored.size) {
      node.colorInfo = colors;
      colors = [];
    }
    if (hasSelection) node.metricSelector = selector;
  }
  return root;
}

export function rawData(reader: GridReader, format?: number, options: RawDataOptions = {}) {
  const extract = new Extract(reader, options);
  if (format === RAW_DATA_FORMAT.ROWS) return asRows(extract);
  return format === RAW_DATA_FORMAT.ROWS_ADV ? asDetailedRows(extract) : asTree(extract);
}
