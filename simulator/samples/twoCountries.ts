/** A document with the units that people read and press: texts, pictures, shapes, buttons, an author's own markup and script. */
import { EnumRWUnitType as T, type UnitDefinition } from "../../src/models/document";
import type { AuthoredDocument, AuthoredUnit, Place } from "../reports/authored";
import { population } from "./tables";

const [BLUE, INK, GREY] = ["#2768a2", "#25303b", "#66737f"];
/**
 * The weight comes first, as CSS wants it. Without one, the trim takes away the blank that would
 * be left: font(14) gives "14px Roboto, Arial, sans-serif".
 */
const font = (size: number, weight = "") => `${weight} ${size}px Roboto, Arial, sans-serif`.trim();
const PLAIN = { font: font(14), color: INK, "white-space": "normal" };

/**
 * Numbers are given in the order in which units are made while the module loads, not in the order
 * on the page. `summary` is built before `units`, so its stack and two texts are unit-1 to unit-3
 * and the heading is unit-4. A unit added early shifts the keys of those after it.
 */
let count = 0;
const unit = (t: number, at: Place, look: object, defn: UnitDefinition = {}, data = {}): AuthoredUnit => ({
  k: `unit-${++count}`,
  t,
  at,
  look,
  defn,
  data,
});
/**
 * The look given by the caller is spread after PLAIN and wins, so a text names just what differs.
 */
const text = (at: Place, v: string, look: object = {}, defn: UnitDefinition = {}) =>
  unit(T.TEXTFIELD, at, { ...PLAIN, ...look }, defn, { v });

/**
 * Takes the inner markup of a picture of 24 by 24. It has to be encoded, as quotes, blanks and
 * angle brackets would otherwise stand bare in the address. The lines are white and need a dark
 * ground, such as that of `button`.
 */
const icon = (shape: string) =>
  `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" width="24" height="24" viewBox="0 0 24 24" fill="none" stroke="white" stroke-width="2">${shape}</svg>`,
  )}`;
const LIST = icon('<path d="M4 6h16M4 12h16M4 18h16"/>');
const CHART = icon('<path d="M4 4v16h16M8 16v-5M12 16V7M16 16v-7"/>');

/**
 * `defn` is spread last, so a caller can replace the style or the colour set here.
 */
const button = (at: Place, v: string, style: number, defn: UnitDefinition) =>
  text(
    at,
    v,
    { font: font(14, "bold"), color: "#ffffff", "background-color": BLUE, border: "1px solid #1b4d7a" },
    { dpst: style, bhlc: "#1b4d7a", ...defn },
  );

/**
 * What is under `ttl` is for the title, the rest for the box around it. The source text below
 * spreads this look and adds a padding of its own.
 */
const TITLE = {
  ttl: {
    height: "28px",
    font: font(13, "bold"),
    color: "#ffffff",
    "background-color": BLUE,
    padding: "0px 8px",
    "vertical-align": "middle",
  },
  border: `1px solid ${BLUE}`,
  "background-color": "#ffffff",
};

/**
 * Keeps the order of the table's rows. The code below takes the first row as the earliest year and
 * the last as the latest.
 */
const yearsOf = (country: string) => population.rows.filter((row) => row.country === country);
/**
 * The chart's script puts america[n] and japan[n] side by side and takes the year from the first,
 * so both need the same years in the same order. A country without rows would make this module
 * fail as it loads.
 */
const [america, japan] = ["United States", "Japan"].map(yearsOf) as [any[], any[]];

function card(left: number, flag: string, rows: any[]): AuthoredUnit[] {
  // The latest year supplies the figures: a `pop` of 127,500,000 would be shown as "128 million
  // people".
  const { country, pop, life_expect: age } = rows.at(-1);
  const paper = { fx: { gd: { t: 0, sc: "#ffffff", ec: "#dfebf5" }, ds: 3 }, border: "1px solid #b9cddf" };
  return [
    unit(T.ROUNDEDRECTANGLE, [left, 56, 162, 108], paper, { r: 8 }),
    unit(
      T.IMAGE,
      [left + 12, 68, 36, 24],
      { border: "1px solid #b9cddf" },
      {},
      { v: `${location.origin}/pictures/${flag}.svg` },
    ),
    text([left + 58, 70, 100, 22], country, { font: font(15, "bold"), color: BLUE }),
    text([left + 12, 104, 140, 22], `${(pop / 1e6).toFixed(0)} million people`),
    text([left + 12, 130, 140, 22], `${age.toFixed(0)} years to live`, { color: GREY }),
  ];
}

/** Draws the people of both countries, year by year, as a plug-in of the server would. */
const script = `
  var node = this.domNode, years = ${JSON.stringify(america.map(({ year, pop }, n) => [year, pop, japan[n].pop]))};
  (function (_height, height, _width, width) {
    var canvas = node.firstChild, pen = canvas.getContext("2d"), gap = width / 42, step = (width - 2 * gap) / years.length;
    canvas.width = width; canvas.height = height;
    var letters = Math.round(width / 30), foot = letters * 1.8;
    pen.font = letters + "px Roboto, Arial"; pen.textAlign = "center";
    years.forEach(function (year, n) {
      ["${BLUE}", "#d9822b"].forEach(function (colour, country) {
        var size = year[country + 1] / 3.2e8 * (height - foot - gap);
        pen.fillStyle = colour;
        pen.fillRect(gap + n * step + country * step * 0.4, height - foot - size, step * 0.36, size);
      });
      pen.fillStyle = "${GREY}";
      if (n % 2 === 0) pen.fillText(year[0], gap + (n + 0.4) * step, height - foot / 3);
    });
  })("height", "300", "width", "400");`;

/**
 * The growth is worked out here and written into the markup as a finished number: from 200 to 300
 * million gives "50 %". The script stands after the list because the element "grown" must exist
 * when it runs.
 */
const markup = `<ul style="margin:0;padding-left:1.2em"><li>America has grown by <b id="grown"></b>.</li><li>Japan grows old.</li></ul>
<script>document.getElementById("grown").textContent = "${Math.round((america.at(-1).pop / america[0].pop - 1) * 100)} %";</script>
<img src="/pictures/japan.svg" style="width:100%;margin:8px 0" alt=""><div>Both shrink beside the rest of the world.</div>`;
/**
 * The ampersand has to go first. After the others, it would also change the one in "&lt;" and make
 * it "&amp;lt;".
 */
const encoded = markup.replaceAll("&", "&amp;").replaceAll("<", "&lt;").replaceAll(">", "&gt;");

/**
 * The buttons "Countries" and "Years" take their addresses from the first two entries by position,
 * so a new order here would change where they lead.
 */
const links = [
  { index: 1, n: "All countries", url: "zorvWeb?evt=4001&reportID=plain" },
  { index: 2, n: "Year by year", url: "zorvWeb?evt=4001&reportID=paged" },
  { index: 3, n: "Chosen regions", url: "zorvWeb?evt=4001&reportID=prompted" },
];

/**
 * A stack made by `unit`, to which its one panel is added. The texts carry their bold marks as
 * entities, not as tags.
 */
const summary: AuthoredUnit = {
  ...unit(T.PANELSTACK, [12, 620, 336, 20], {}, { ifsp: true }),
  units: [
    {
      k: "summary-panel",
      t: T.PANEL,
      defn: { l: true },
      units: [
        text([0, 0, 160, 20], "Countries: &lt;bold&gt;United States, Japan&lt;/bold&gt;; ", { font: font(12) }),
        text([0, 0, 160, 20], `Years: &lt;bold&gt;${america.map(({ year }) => year).join(", ")}&lt;/bold&gt;`, {
          font: font(12),
        }),
      ],
    },
  ],
};

/**
 * Places are left, top, width and height in pixels. The lowest unit ends at 620 + 20 = 640, inside
 * the 660 that the subsection below has; anything placed further down needs that height raised
 * too.
 */
const units = [
  text([12, 12, 300, 28], "Two countries", { font: font(20, "bold") }),
  text([336, 2, 52, 14], "1955–2005", { font: font(10), color: GREY, fx: { rt: 1 } }),
  ...card(12, "usa", america),
  ...card(186, "japan", japan),
  unit(
    T.VISUALIZATION,
    [12, 180, 336, 190],
    TITLE,
    { ttl: "People by year" },
    { htmlText: "<canvas></canvas>", jsText: script },
  ),
  text(
    [12, 384, 164, 120],
    "Figures of the United Nations, every five years.",
    { ...TITLE, padding: "6px 8px" },
    { ttl: "Source" },
  ),
  unit(T.HTMLCONTAINER, [190, 384, 158, 120], { ...PLAIN, padding: "6px 0" }, { ht: 1 }, { v: encoded }),
  unit(T.LINE, [12, 518, 336, 0], { "border-top": "1px solid #cfd7de" }),
  button([12, 532, 120, 36], "Countries", 3, { nmurl: LIST, url: links[0]!.url }),
  button([144, 532, 120, 36], "More", 1, { fe: 1, n: "More about countries", dl: { items: links } }),
  button([276, 532, 72, 72], "Years", 5, { nmurl: CHART, url: links[1]!.url }),
  summary,
];

/**
 * The width stands here twice, as a number for the layout and as a text in the look of the
 * subsection. Change both together.
 */
export const twoCountries: AuthoredDocument = {
  title: "Two countries",
  watermark: "pictures/globe.svg",
  layouts: [
    {
      k: "L1",
      n: "Countries",
      width: 360,
      sections: [
        {
          k: "body",
          t: T.DETAILS,
          units: [{ k: "body-1", t: T.SUBSECTION, look: { width: "360px", height: "660px" }, units }],
        },
      ],
    },
  ],
};
