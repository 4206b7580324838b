/** What the format editors offer and take for granted. */
import { desc } from "../../core/locale/descriptors";
import { NumberKind } from "../../core/locale/numberMasks";
import { Obj } from "../../core/Obj";
import { type AnyMap, publish } from "../../core/root";
import { page } from "../../host/page";
import { xhr } from "../../host/web/QueuedXHR";

/** Choosing it takes a property back to its default. */
const RESET = "pru";

/**
 * An entry of a list in an editor: `n` is the text and `v` the value. The other members are filled
 * just by the lists that need them, such as `p` for targets, `v2` for font styles and `f` with `r`
 * for negative numbers.
 */
export interface Option {
  n: string;
  v: any;
  /** The member of a format model that holds the target's formats. */
  p?: string;
  /** The part of a font style that the entry turns on. */
  v2?: string;
  /** A number mask, and whether its negative numbers are red. */
  f?: string;
  r?: boolean;
}

/** Property set → property → value. */
type Formats = Record<string, AnyMap>;
/** Target, such as "grid_format" → its formats. */
type FormatModels = Record<string, Formats | undefined>;

/**
 * `more` is spread last, so it could also replace `n` or `v`.
 */
const option = (n: string, v: unknown, more?: Partial<Option>): Option => ({ n, v, ...more });
/**
 * Numbers become text on both sides: 10 gives n "10" and v "10", the same kind of value as the
 * Size in DefaultFormat.
 */
const same = (values: (string | number)[]): Option[] => values.map((value) => option(String(value), String(value)));
/**
 * Gives several properties one value: all("0", "Color", "Script") is { Color: "0", Script: "0" }.
 */
const all = (value: string, ...names: string[]) => Object.fromEntries(names.map((name) => [name, value]));
/**
 * One shared object stands in several lists, so a change to it would show in all of them. Its
 * value is RESET, which saveFormatModel treats as no value.
 */
const byDefault = option(desc(2412, "Default"), RESET);

/** Kinds of number formats, as the server counts them. */
export const NumberFormatCategory = {
  Automatic: -3,
  Default: NumberKind.DEFAULT,
  General: NumberKind.GENERAL,
  Fixed: NumberKind.FIXED,
  Currency: NumberKind.CURR,
  Date: NumberKind.DATE,
  Time: NumberKind.TIME,
  Percentage: NumberKind.PERCENT,
  Fraction: NumberKind.FRACTION,
  Scientific: NumberKind.SCIENTIFIC,
  Custom: 7,
} as const;

/**
 * `patterns` reads these names by position: the first two get values of their own and the last two
 * get "0". Reordering them would swap the defaults.
 */
const COLORS = ["PatternColor", "PatternStyle", "FillStyle", "ApplyToGraphThreshold"];
/**
 * The prefix keeps two groups apart within one property set: "" gives FillColor and "Series" gives
 * SeriesFillColor. Apart from the names, the two differ in the fill alone.
 */
const patterns = (prefix: string, fill: string) => ({
  [`${prefix}FillColor`]: fill,
  [`${prefix}${COLORS[0]}`]: "8650752",
  [`${prefix}${COLORS[1]}`]: "1",
  ...all("0", `${prefix}${COLORS[2]}`, `${prefix}${COLORS[3]}`),
  [`${prefix}GradientColor`]: "16777215",
  ...all("0", `${prefix}GradientAngle`, `${prefix}GradientXOffset`, `${prefix}GradientYOffset`),
  [`${prefix}SelectorSelectionColor`]: "16167264",
  [`${prefix}SelectorSelectionFillStyle`]: "0",
});

/**
 * Each side yields two properties, such as HInsideStyle "1" and HInsideColor "0". The Border3D
 * colours name their four sides separately, as they have no inside lines.
 */
const SIDES = ["HInside", "VInside", "Top", "Left", "Bottom", "Right"];
/**
 * Besides giving values, this is the list of known properties. getStandardFormat creates the sets
 * named here, and saveFormatModel walks these names and no others, so a property that is missing
 * here is not saved. extractModel applies the same list to observable sets.
 */
const DefaultFormat: Formats = {
  FormattingAlignment: { Horizontal: "1", Vertical: "1", TextWrap: "0", TextDirection: "0" },
  FormattingBorder: {
    ...all("1", ...SIDES.map((side) => `${side}Style`)),
    ...all("0", ...SIDES.map((side) => `${side}Color`), "Border3DStyle", "Border3DWeight"),
    ...all("0", ...["Bottom", "Left", "Right", "Top"].map((side) => `Border3D${side}Color`)),
  },
  FormattingFont: {
    ...{ Name: "Arial", Bold: "0", Italic: "0", Size: "10" },
    ...all("0", "Strikeout", "Underline", "Color", "Script"),
  },
  FormattingNumber: {
    ...{ Category: "9", DecimalPlaces: "0", ThousandSeparator: "-1", CurrencySymbol: "$" },
    ...{ CurrencyPosition: "0", Format: "General", NegativeNumbers: "3" },
  },
  FormattingPadding: { ...all("1", "LeftPadding", "RightPadding", "TopPadding", "BottomPadding"), LineSpacing: "0" },
  FormattingPatterns: { ...patterns("", "16777215"), ...patterns("Series", RESET) },
};

/**
 * The pieces are joined and then split at commas, so each piece but the last must end with a
 * comma, or two names would merge. getAvailableFonts may replace the resulting list later.
 */
const FAMILIES =
  "Arial,Arial Black,Arial Narrow,Arial Unicode MS,Batang,Book Antiqua,Bookman Old Style,Comic Sans MS,Courier New," +
  "Garamond,Haettenschweiler,Helvetica,Impact,Lucida Console,Lucida Sans Unicode,Map Symbols,Marlett,Monotype Corsiva," +
  "Monotype Sorts,MS Gothic,MS Outlook,Microsoft Sans Serif,MT Extra,Symbol,Tahoma,Times New Roman,Trebuchet MS," +
  "Verdana,Webdings,Wingdings";
const SIZES = [2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 14, 16, 18, 20, 22, 24, 36, 48, 72];
/**
 * SizesInQX is cut from this list by position. The default entry is at 0 and size 8 at 7, so
 * slice(7, 19) yields 8 to 36 without the default. Inserting a size before or within that range
 * shifts the cut.
 */
const Sizes = [byDefault, ...same(SIZES)];

/** How negative numbers may look: the code, the pieces around the number, and whether it is red. */
const NEGATIVES = [
  { v: 1, isPlain: true },
  { v: 5, r: true, start: "-" },
  { v: 2, r: true, start: "" },
  { v: 3, start: "(", end: ")" },
  { v: 4, r: true, start: "(", end: ")" },
];
/**
 * For "12.12%" and "0.00%", code 1 shows "-12.12%" with the plain mask, and code 4 shows
 * "(12.12%)" with "0.00%;[RED](0.00%)". The part after the semicolon is the mask for negative
 * numbers. Code 2 sets an empty start explicitly, because a missing one would become "-" and the
 * red number would gain a sign.
 */
const negatives = (sample: string, mask: string): Option[] =>
  NEGATIVES.map(({ v, r, isPlain, start = "-", end = "" }) => ({
    ...{ n: start + sample + end, v, f: isPlain ? mask : `${mask};${r ? "[RED]" : ""}${start}${mask}${end}` },
    ...(r && { r }),
  }));

const tabs = [desc(3434, "Number"), desc(3435, "Alignment"), desc(3433, "Font"), desc(2886, "Borders")];
const MetricValueFormats = [...tabs, desc(3905, "Background")];
const useDefault = option(desc(2296, "Use Default"), RESET);

/**
 * This entry and the next stand in both the Date and the Time list as the same objects.
 */
const dateAndTime = option(desc(2241, "4/7/98 15:41"), "m/d/yy h:mm");
const dateAndTime12 = option(desc(2242, "4/7/98 3:41 PM"), "m/d/yy h:mm AM/PM");

/**
 * Empty text, 0 and "0" are real values here. Treating them as nothing would lose settings such as
 * Bold "0".
 */
const isNothing = (value: unknown) => value == null || value === RESET;

/**
 * getAvailableFonts assigns a new array to Families on this object, so code that needs the current
 * fonts has to read the property at the time of use.
 */
export const _FormatDefinition = publish("zorvquib._FormatDefinition", {
  Formats: [desc(3433, "Font"), desc(3434, "Number"), desc(3435, "Alignment"), desc(3436, "Color and Lines")],
  FormatTarget: [
    option(desc(7942, "Element Header"), 1, { p: "header_format" }),
    option(desc(7943, "Element Value"), 2, { p: "grid_format" }),
    option(desc(7944, "Individual Items Header"), 3, { p: "child_header_format" }),
    option(desc(7945, "Individual Items Value"), 4, { p: "child_grid_format" }),
  ],
  MetricFormatTarget: [
    option(desc(9710, "Metric Headers"), 1, { p: "header_format" }),
    option(desc(9711, "Metric Values"), 2, { p: "grid_format" }),
  ],
  MetricValueFormats,
  MetricHeaderFormats: [...MetricValueFormats, desc(12139, "Chart")],
  NumberFormatCategory,
  DefaultFormat,
  Families: [byDefault, ...same(FAMILIES.split(","))],
  Sizes,
  SizesInQX: Sizes.slice(7, 19),
  /** Bold, then italic. */
  Styles: [
    byDefault,
    option(desc(3440, "Regular"), "0,0"),
    option(desc(2718, "Bold"), "-1,0", { v2: "-1," }),
    option(desc(2719, "Italic"), "0,-1", { v2: ",-1" }),
    option(desc(3441, "Bold Italic"), "-1,-1"),
  ],
  Effects: [option("Underline", 0), option("Strike", 1)],
  Category: [
    option(desc(2412, "Default"), NumberFormatCategory.Default),
    option(desc(2378, "General"), NumberFormatCategory.General),
    option(desc(2050, "Fixed"), NumberFormatCategory.Fixed),
    option(desc(2051, "Currency"), NumberFormatCategory.Currency),
    option(desc(2052, "Date"), NumberFormatCategory.Date),
    option(desc(2170, "Time"), NumberFormatCategory.Time),
    option(desc(2053, "Percentage"), NumberFormatCategory.Percentage),
    option(desc(2054, "Fraction"), NumberFormatCategory.Fraction),
    option(desc(2055, "Scientific"), NumberFormatCategory.Scientific),
    option(desc(2056, "Custom"), NumberFormatCategory.Custom),
  ],
  /** Of decimal places. */
  MaxNegativeDidigts: 30,
  FixedNegative: negatives("1,234.12", "#,##0.00"),
  CurrencyNegative: negatives("$1,234.12", `"$"#,##0.00`),
  PercentNegative: negatives("12.12%", "0.00%"),
  CurrencyPosition: [
    option(desc(2194, "Left"), 0),
    option(desc(2195, "Right"), 1),
    option(desc(2183, "Left with space"), 2),
    option(desc(2182, "Right with space"), 3),
  ],
  Date: [
    option(desc(2231, "4/7"), "m/d"),
    option(desc(2232, "04/07"), "mm/dd"),
    option(desc(2233, "4/7/98"), "m/d/yy"),
    option(desc(2234, "04/07/98"), "mm/dd/yy"),
    option(desc(2235, "04/07/1998"), "mm/dd/yyyy"),
    option(desc(2236, "7-Apr"), "d-mmm"),
    option(desc(2237, "7-Apr-98"), "d-mmm-yy"),
    option(desc(2238, "Apr-98"), "mmm-yy"),
    option(desc(2239, "Apr '98"), "mmm 'yy"),
    option(desc(2240, "April 1998"), "mmmm yyyy"),
    dateAndTime,
    dateAndTime12,
    option(desc(2243, "April 7, 1998"), "mmmm d, yyyy"),
  ],
  Time: [
    option(desc(2244, "15:41"), "h:mm"),
    option(desc(2245, "3:41 PM"), "h:mm AM/PM"),
    option(desc(2246, "15:41:46"), "h:mm:ss"),
    option(desc(2247, "3:41:46 PM"), "h:mm:ss AM/PM"),
    dateAndTime,
    dateAndTime12,
    option(desc(2250, "04/07/98 15:41"), "mm/dd/yy h:mm"),
    option(desc(2248, "04/07/98 3:41 PM"), "mm/dd/yy h:mm AM/PM"),
  ],
  Fraction: [
    option("12 1/3", "# ?/?"),
    option("37/3", "?/?"),
    option("12 26/81", "# ??/??"),
    option("998/81", "??/??"),
  ],
  TextDirection: [byDefault, option(desc(4601, "Horizontal"), 0), option(desc(5156, "-90 Degree"), -90)],
  Horizontal: [
    useDefault,
    option(desc(2378, "General"), 1),
    option(desc(2194, "Left"), 2),
    option(desc(2193, "Center"), 3),
    option(desc(2195, "Right"), 4),
    option(desc(2068, "Justify"), 6),
  ],
  Vertical: [
    useDefault,
    option(desc(2256, "Top"), 1),
    option(desc(2067, "Center"), 2),
    option(desc(2257, "Bottom"), 3),
  ],
  TextWrap: [{ v: 0 }, { v: -1 }],
  BorderStyles: [
    byDefault,
    option(desc(2258, "None"), 0),
    option(desc(2259, "Dashed"), 3),
    option(desc(2260, "Dotted"), 4),
    option(desc(2261, "Hair"), 7),
    option(desc(2262, "Thin"), 1),
    option(desc(2264, "Thick"), 5),
    option(desc(2265, "Double"), 6),
  ],

  /** The server's fonts take the place of the list above. */
  getAvailableFonts(): void {
    // Replies with another name are ignored. The font's name is the value of the second attribute
    // of each shortcut, and entries without one are dropped. Without shortcuts just the default
    // entry is left. Until a fitting reply arrives, the list built from FAMILIES stays in force.
    const success = ({ name, shortcuts }: AnyMap) => {
      if (name !== "fontPicker") return;
      const fonts = Object.values(shortcuts ?? {}).map(({ attributes }: any) => attributes?.[1]?.value);
      _FormatDefinition.Families = [byDefault, ...same(fonts.filter(Boolean))];
    };
    const params = { taskId: "getSystemPickerJson", name: "fontPicker" };
    xhr.request("POST", page.zorvConfig["taskURL"], { success }, params);
  },

  /** Makes the formats ready for controls that bind to their properties. */
  getStandardFormat(formats: Formats = {}, defaults = DefaultFormat): Record<string, Obj & AnyMap> {
    // The caller's own object is completed and later returned, not a copy. Sets named in the
    // defaults come first, so that the next loop wraps the new empty ones too.
    for (const set in defaults) formats[set] ??= {};
    // Sets that are already observable are kept, so a second call does not replace objects that
    // controls may be bound to. Sets unknown to the defaults are wrapped as well.
    for (const set in formats) if (!(formats[set] instanceof Obj)) formats[set] = new Obj(formats[set]);
    return formats as Record<string, Obj & AnyMap>;
  },

  /** Copies edited formats without what makes them observable. */
  extractModel(source: Formats, target: Formats, defaults = DefaultFormat): void {
    for (const set in source) {
      const given = source[set]!;
      // A plain set is handed over whole, and by reference, so source and target then share it. A
      // set with nothing but null or undefined values is left out.
      if (!(given instanceof Obj)) {
        if (Object.values(given).some((value) => value != null)) target[set] = given;
        continue;
      }
      // An observable set holds more than format properties, so just the names in the defaults are
      // copied. For a set unknown to the defaults the loop has nothing to walk, and the set is
      // skipped.
      for (const name in defaults[set]) {
        // The target's set is created with its first copied property, so no empty sets appear. A
        // name whose default is empty text is passed over.
        if (defaults[set][name] !== "" && name in given) (target[set] ??= {})[name] = (given as AnyMap)[name];
      }
    }
  },

  /** Takes edited formats over. What the editor no longer has goes back to its default. */
  saveFormatModel(edited: FormatModels, stored: FormatModels, keys: string[], defaults = DefaultFormat): void {
    // Targets not named in `keys` stay as they are.
    for (const key of keys) {
      const changes = edited[key];
      // No edited formats for a named target means that all its stored formats are removed, not
      // that they are unchanged.
      if (!changes) {
        delete stored[key];
        continue;
      }
      // This is the stored object itself, so the changes below are made in place. If nothing is
      // stored, it is created at the first real value.
      let kept = stored[key];
      for (const set in defaults) {
        for (const name in defaults[set]) {
          // Three outcomes are possible. An edited Bold of "0" is stored as "0". If Bold is
          // missing or reset in the edit but stored as "-1", it becomes "pru", so the reset is
          // recorded and not merely dropped. If neither side has a value, nothing is written.
          const value = changes[set]?.[name];
          if (!isNothing(value)) ((kept ??= {})[set] ||= {})[name] = value;
          else if (!isNothing(kept?.[set]?.[name])) kept![set]![name] = RESET;
        }
      }
      // Still undefined when nothing was stored and the edit held no real value, in which case no
      // empty entry is added.
      if (kept) stored[key] = kept;
    }
  },
});
