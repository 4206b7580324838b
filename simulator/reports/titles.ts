/** The titles of an axis: its units, their elements, and what can be done with them. */
import { ACTION, type GridTitle, OBJECT_TYPE, type TitleElement } from "../../src/models/gridData";
import type { Actions, Axis, Shape, Unit } from "./pivot";
import { formsOf, formText, type Metric, type Table } from "./table";

/** Indexes into the style table; thresholds follow. */
export const STYLE = { header: 0, value: 1, total: 2, linkedHeader: 3, linkedValue: 4, figureHeader: 5 } as const;

/** A place for a header cell: each row (or value column) has one cell, or none, for each slot of its axis. */
export interface Slot {
  unit: number;
  title: GridTitle;
  tui: number;
  /** The form that the cell shows, of how many. */
  form: number;
  forms: number;
  /** Slot of the unit around it. */
  parent?: number;
}

export const actionBits = ({ selector, links, drillsTo, bits = 0 }: Actions = {}): number =>
  bits | (selector ? ACTION.selector : 0) | (links ? ACTION.link : 0) | (drillsTo ? ACTION.drill : 0);

function attributeTitles({ attribute, elements }: Unit, table: Table, shape: Shape): GridTitle[] {
  const { id, name } = attribute!;
  const { selector, links, drillsTo } = shape.actions?.[id] ?? {};
  const forms = formsOf(attribute!);
  const total: TitleElement[] = shape.totals?.includes(id) ? [{ id: "D1", n: "Total" }] : [];
  const paths = drillsTo?.map((to, dpi) => {
    const target = table.attributes.find((one) => one.id === to);
    return { k: to, dpi, within: true, id: to, n: target?.name };
  });
  const shown = shape.formCells ? [forms] : forms.map((form) => [form]);
  return shown.map((own, at) => ({
    id,
    n: (shape.formTitles && at && own[0]!.name) || name,
    otp: OBJECT_TYPE.attribute,
    fid: own[0]!.id,
    ftp: own[0]!.type,
    ...(shown.length > 1 && { fix: at + 1 }),
    fs: forms.map((form) => ({ id: form.id, bftp: form.type })),
    es: [
      ...elements.flatMap((element) => own.map((form) => ({ id: element.id, ...formText(form, element.row) }))),
      ...total,
    ],
    cni: STYLE.header,
    at: actionBits({ ...shape.actions?.[id], bits: 0 }),
    ...(selector && { sc: selector }),
    ...(links && { lm: [links] }),
    ...(paths && { dp: paths, dpsArray: [paths] }),
  }));
}

function metricsTitle(metrics: Metric[], { actions = {} }: Shape): GridTitle {
  const links = metrics.map(({ id }) => actions[id]?.links ?? {});
  return {
    n: "Metrics",
    otp: OBJECT_TYPE.metricsTitle,
    es: metrics.map(({ id, name }) => ({ id, oid: id, n: name, otp: OBJECT_TYPE.metric, cni: STYLE.value })),
    cni: STYLE.header,
    at: metrics.reduce((bits, { id }) => bits | actionBits(actions[id]), 0),
    ...(links.some((one) => one.links) && { lm: links }),
  };
}

export function layOut({ units }: Axis, table: Table, shape: Shape, metrics: Metric[]) {
  const titles: GridTitle[] = [];
  const slots: Slot[] = [];
  let parent: number | undefined;
  units.forEach((unit, at) => {
    const first = slots.length;
    const forms = unit.attribute ? formsOf(unit.attribute).length : 1;
    for (const title of unit.attribute ? attributeTitles(unit, table, shape) : [metricsTitle(metrics, shape)]) {
      // A title with a place among the forms shows that one; another shows all of them side by side.
      const shown = title.fix ? [title.fix - 1] : Array.from({ length: forms }, (_, form) => form);
      for (const form of shown) slots.push({ unit: at, title, tui: titles.length, form, forms, parent });
      titles.push(title);
    }
    parent = first;
  });
  return { titles, slots };
}
