/** A report whose rows are pictures. */
import { reportsOf } from "../reports/SampleReport";
import type { Table } from "../reports/table";

const picture = (name: string) => `${location.origin}/pictures/${name}.svg`;

const places: Table = {
  rows: [
    { file: "states", text: "The states of the USA" },
    { file: "europe", text: "Europe" },
    { file: "japan", text: "Japan" },
  ],
  attributes: [
    { id: "picture", name: "Picture", key: ({ file }) => picture(file) },
    { id: "text", name: "Text", key: "text" },
  ],
  metrics: [{ id: "count", name: "Count", source: () => 1, format: "0" }],
};

export const { pictures } = reportsOf("ImageViewerVisualizationStyle", {
  pictures: {
    title: "Places",
    table: places,
    shape: { rows: ["picture", "text"], metrics: ["count"] },
    vp: { bgc: "25303b" },
  },
});
