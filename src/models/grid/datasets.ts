import { TP } from "../../core/locale/exprCodes";
import { publish } from "../../core/root";
import type { Dataset, DatasetAttribute, DatasetForm } from "../gridData";

export type Datasets = Dataset[] | Record<string, Dataset> | null | undefined;

/** Questions about the datasets of a document. */
export const datasetReader = publish("zorvquib.models.datasets.DataInterface", {
  /** The forms of the attribute that can be shown, from all datasets that hold it, each form once. */
  getFormsByAttrId(attributeId: string, datasets: Datasets): DatasetForm[] {
    const found = new Map<string, DatasetForm>();
    for (const { att } of Object.values(datasets ?? {})) {
      for (const form of att?.find(({ did }) => did === attributeId)?.fs ?? []) {
        if (form.obf && !found.has(form.fid)) found.set(form.fid, form);
      }
    }
    return [...found.values()];
  },

  /** The first metric with that id, or the first attribute (or the like) when `type` is another one than the metrics'. */
  getUnitFromDataset(datasets: Datasets, id: string, type: number): DatasetAttribute | undefined {
    for (const { att, mx } of Object.values(datasets ?? {})) {
      const unit = (type === TP.METRIC ? mx : att)?.find(({ did }) => did === id);
      if (unit) return unit;
    }
    return undefined;
  },
});
