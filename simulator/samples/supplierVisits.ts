/** What people read before they visit a supplier. Some parts only one of the suppliers has, the first one among them. */
import { EnumRWUnitType as T } from "../../src/models/document";
import type { AuthoredDocument, AuthoredUnit } from "../reports/authored";
import { field } from "./forms";
import { sheet } from "./suppliers";

/** A part with a title and a text, and perhaps a list below them. */
const part = (k: string, height: number, title: string, lines: string[], list?: AuthoredUnit): AuthoredUnit => ({
  ...{ k, t: T.DETAILS },
  units: [
    {
      ...{ k: `${k}-1`, t: T.SUBSECTION, look: { width: "360px", height: `${height}px` } },
      units: [
        field(`${k}-title`, [12, 12, 336, 20], title, {}, { font: "bold 16px Arial", color: "#2768a2" }),
        field(
          `${k}-text`,
          [12, 40, 336, (list?.at?.[1] ?? height) - 44],
          lines.join("\n"),
          {},
          { font: "14px Arial", "white-space": "pre-wrap" },
        ),
        ...(list ? [list] : []),
      ],
    },
  ],
});
const onlyFor = (supplier: string, unit: AuthoredUnit): AuthoredUnit => ({
  ...unit,
  repeats: [`h${supplier};supplier`],
});

const articles = sheet("visit-articles", 72, { only: ["hBright;supplier"], actions: {} });

export const supplierVisits: AuthoredDocument = {
  title: "Before a visit",
  layouts: [
    {
      ...{ k: "L1", n: "Visit", width: 360, groupBy: "supplier" },
      sections: [
        onlyFor(
          "Bright",
          part("moving", 160, "They are moving", [
            "From March on, goods are handed over in the new hall behind the station.",
            "Drivers need a pass for its gate. The porter writes one when he sees the order.",
            "The old hall stays open until the end of April for what comes back.",
          ]),
        ),
        part("goods", 296, "Articles", ["What was on our shelves at the last count."], {
          ...articles,
          ...{ at: [8, 72, 344, 216], defn: { ttl: "Articles" } },
        }),
        onlyFor(
          "Calder",
          part("owed", 84, "What they owe us", [
            "Two boxes of hinges, which came damaged in May.",
            "The money for the screws that we sent back.",
          ]),
        ),
        part("agreed", 168, "What was agreed", [
          "An order is on its way within two days.",
          "What comes damaged is taken back at the next delivery, and nobody fills in a form for it.",
          "Prices hold for a year. Who orders ten boxes at a time pays for nine.",
          "Boxes are no heavier than 15 kilograms.",
        ]),
        part("asked", 144, "What to ask", [
          "Which articles will cost more next year?",
          "Who answers the telephone in August?",
          "Can the labels say what is in a box in larger letters? In the upper shelves nobody can read them.",
          "Is there a way to order by the piece?",
        ]),
      ],
    },
  ],
};
