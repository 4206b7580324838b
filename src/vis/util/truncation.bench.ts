import { bench, describe } from "vitest";
import { truncateTextToLineWithWordWrap } from "./truncation";

const COUNT = 10_000;
const font = { fontFamily: "Arial", fontSize: "12px" };
const cities = ["Rotterdam", "Antwerp", "Hamburg", "Bremerhaven", "Valencia", "Genoa", "Marseille"];
let made = 0;

function shorten(name: string, lineCount: number, label: (city: string, n: number) => string): void {
  bench(name, () => {
    for (let n = 0; n < COUNT; n++) {
      made++;
      truncateTextToLineWithWordWrap(label(cities[made % cities.length]!, made), font, 110, lineCount, true);
    }
  });
}

describe("measuring and shortening 10,000 new labels to a width", () => {
  shorten("names", 1, (city, n) => `${city} ${n} warehouse`);
  shorten("names on two lines", 2, (city, n) => `${city} ${n} warehouse in the north of the harbour`);
  shorten("codes of one long word", 1, (city, n) => `SKU-${n}-${city}-XL`);
});
