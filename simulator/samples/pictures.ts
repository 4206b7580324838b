/** A report whose rows are pictures. */
import { reportsOf } from "../reports/SampleReport";
import type { Table } from "../reports/table";

/**
 * The address is absolute, and the name goes into it as it is, so it must be fit for a path.
 */
const picture = (name: string) => `${location.origin}/pictures/${name}.svg`;

/**
 * The data hold no number, so the metric counts 1 for each row, which makes 3 in all.
 */
const places: Table = {
  rows: [
    { file: "photo", text: "In the mountains" },
    { file: "preview", text: "A report" },
    { file: "states", text: "The states of the USA" },
  ],
  attributes: [
    { id: "picture", name: "Picture", key: ({ file }) => picture(file) },
    { id: "text", name: "Text", key: "text" },
  ],
  metrics: [{ id: "count", name: "Count", source: () => 1, format: "0" }],
};

/**
 * The key pictures has to match the name taken out of the result.
 */
export const { pictures } = reportsOf("ImageViewerVisualizationStyle", {
  pictures: {
    title: "Pictures",
    table: places,
    shape: { rows: ["picture", "text"], metrics: ["count"] },
    vp: { bgc: "25303b" },
  },
});
