/** What conditions can be on: the attributes of the sample tables, their forms and their elements. */
import { DTP, TP } from "../../src/core/locale/exprCodes";
import { formsOf, read, type Table } from "../reports/table";
import { reports } from "../samples";
import { type Task, TaskError } from "./task";

const DATE = 8;

function find(id: string): Table {
  const found = Object.values(reports).find(({ table }) => table.attributes.some((attribute) => attribute.id === id));
  if (!found) throw new TaskError(`The server knows no attribute "${id}".`, 0);
  return found.table;
}

export const conditionTasks: Record<string, Task> = {
  getAttributeForms({ attributeId }) {
    const { attributes, rows } = find(attributeId);
    const attribute = attributes.find(({ id }) => id === attributeId)!;
    const fms = formsOf(attribute).map(({ id, name, source, type }) => {
      const isNumber = typeof read(rows[0]!, source) === "number";
      return { did: id, n: name, t: TP.FORM, dtp: type === DATE ? DTP.DATE : isNumber ? DTP.INTEGER : DTP.VARCHAR };
    });
    return { did: attributeId, fms };
  },
};
