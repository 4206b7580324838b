/** Visualizations of documents: pictures, photos and maps. */
import { plainPixel } from "../../src/core/density";
import { capitals } from "../samples/tables";
import type { Section } from "./section";

/** Grid data with these attributes, by name, and metrics. */
function dataOf(attributes: Record<string, string[]>, metrics: Record<string, number[]> = {}, vp: object = {}) {
  // The order of the keys sets the order of the columns, and each name serves as id, name and form
  // at once.
  const names = Object.keys(attributes);
  // The first attribute decides the number of rows, so at least one must be given, and the others
  // need as many entries. A metric with fewer values would throw, since a missing value cannot be
  // formatted.
  const count = attributes[names[0]!]!.length;
  // Row numbers from 0, used twice: to point from a row to its elements, and to pick the values of
  // the metrics.
  const rows = Array.from({ length: count }, (_, row) => row);
  // Three parts work together: `gts` holds each attribute with its elements, `ghs` says which
  // element stands in which row, and `gvs` has the values. Elements are not merged, so row 2
  // points to element 2 of each attribute: with two attributes, `idx` is 2 in both cells and `ui`
  // 0 and 1. A value of 1234 is kept as "1,234" in `v` and as "1234" in `rv`.
  return {
    gts: {
      row: names.map((n) => ({ id: n, n, fid: n, fs: [{ id: n }], es: attributes[n]!.map((name) => ({ n: name })) })),
      col: [{ n: "Metrics", es: Object.keys(metrics).map((n) => ({ n, oid: n })) }],
    },
    ghs: { rhs: { items: rows.map((idx) => ({ items: names.map((_, ui) => ({ idx, ui, tui: ui })) })) } },
    gvs: {
      items: rows.map((row) => ({
        items: Object.values(metrics).map((values) => ({ v: values[row]!.toLocaleString("en"), rv: `${values[row]}` })),
      })),
    },
    vp,
  };
}

/** They get their data as in a document. */
const visualization = (scriptClass: string, data: object, more?: object) => ({
  scriptClass,
  controller: { onTransactionUpdates() {} },
  // Hands over the data once the widget has been created, through `update`, instead of as members
  // of the configuration.
  postCreate(this: any) {
    this.update({ data, defn: { tt: 1 } });
  },
  ...more,
});

/**
 * Read once when the module loads; sizes below are multiplied by it because these widgets take
 * numbers, where `plainSize` would give text.
 */
const pixel = plainPixel();
/**
 * A full address on the page's own origin: "japan" leads to /pictures/japan.svg there.
 */
const picture = (name: string) => `${location.origin}/pictures/${name}.svg`;
/**
 * Ten equal entries, as many as the zeros of the metric beside them, since rows and values must
 * match in number.
 */
const ten = (n: string) => Array<string>(10).fill(n);
/** Some of them, or they would cover each other. */
const cities = capitals.rows.filter((_, at) => at % 4 === 1);

export const photos: Section[] = [
  {
    title: "Pictures, photos and maps",
    width: 320,
    samples: {
      "One picture at a time": visualization(
        "zorvquib.ImageCarousel",
        dataOf({
          Picture: ["states", "photo", "japan"].map(picture),
          Text: ["The states of the USA", "A photo", "Japan"],
        }),
        { cssText: "height:14rem;background:#333" },
      ),
      "Adds photos": {
        scriptClass: "zorvquib.Box",
        cssText: "position:relative;height:6rem",
        children: [
          visualization(
            "zorvquib.PhotoUploader",
            dataOf({ Photo: ten(""), Name: ten(""), Row: ten("") }, { Count: Array<number>(10).fill(0) }),
            { k: "photos", left: 0, top: 12 * pixel, width: 120 * pixel, height: 80 * pixel },
          ),
        ],
      },
      "A map": visualization(
        "zorvquib.maps.AndroidRptMap",
        dataOf(
          {
            City: cities.map(({ city }) => city),
            Longitude: cities.map(({ lon }) => `${lon}`),
            Latitude: cities.map(({ lat }) => `${lat}`),
          },
          {
            "People of the state": cities.map(({ people }) => people),
            Hurricanes: cities.map(({ hurricanes }) => hurricanes),
          },
          { flong: "Longitude", flat: "Latitude", mtp: "2", mbs: "30" },
        ),
        { width: 320 * pixel, height: 240 * pixel, xtabModel: {} },
      ),
    },
  },
];
