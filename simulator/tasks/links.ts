/** Links between attributes of different datasets: everything fits but "Category", which the server refuses at the end. */
import type { Task } from "./task";

const FITTING = ["area", "category", "place"];

export const linkTasks: Record<string, Task> = {
  validateDocumentLinks({ action, attributeFormList, manipulationList }) {
    if (Number(action) === 1) {
      const ats = FITTING.map((at) => ({ at, fms: [{ fm: "id" }, { fm: "desc" }, { fm: "local" }] }));
      return { als: `${attributeFormList}`.split("\u001F").map(() => ({ ats })) };
    }
    const { ml } = JSON.parse(manipulationList);
    const refused = ml.filter(({ tgtAttrId, unlink }: any) => !unlink && tgtAttrId === "category");
    const alstmsg = "Regions and categories have no elements in common.";
    return { als: refused.map((link: any) => ({ al: { alaid1: link.srcAttrId, alaid2: link.tgtAttrId, alstmsg } })) };
  },
};
