/** Reports whose rows are pictures: some to look at, and some that users add. */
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

/** A row waits for each photo. */
const album: Table = {
  rows: Array.from({ length: 10 }, (_, row) => ({ row })),
  attributes: ["Photo", "Name", "Row"].map((name) => ({ id: name.toLowerCase(), name, key: "row" })),
  metrics: places.metrics,
};

export const { pictures } = reportsOf("ImageViewerVisualizationStyle", {
  pictures: {
    title: "Places",
    table: places,
    shape: { rows: ["picture", "text"], metrics: ["count"] },
    vp: { bgc: "25303b" },
  },
});
export const { photos } = reportsOf("AndroidPhotoUploaderStyle", {
  photos: { title: "Photos", table: album, shape: { rows: ["photo", "name", "row"], metrics: ["count"] } },
});
