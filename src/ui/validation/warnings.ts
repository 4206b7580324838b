/** The messages of warnings, and where a warning stands. */
import { desc, fillPlaces, requiresDescs } from "../../core/locale/descriptors";
import { locales } from "../../core/locale/locales";
import { publish } from "../../core/root";

/** On which side of the element that it points at. */
export const EnumWarningPosition = publish("zorvquib.qx.ui.rw.selectors.EnumWarningPosition", {
  TOP: 1,
  BOTTOM: 2,
  LEFT: 3,
  RIGHT: 4,
} as const);

const TEXTS: Record<string, [id: number, text: string]> = {
  "*": [11038, "Invalid"],
  invalidValueQXWarning: [11935, "Invalid characters"],
  emptyValueQXWarning: [11936, "Please enter a number"],
  notIntegerQXWarning: [11937, "Please enter an integer"],
  outOfRangeQXWarning: [11856, "Please enter value between ## and ###."],
  noMultiSelectionQXWaring: [11938, "This selector does not support multiple selections."],
  continuousSelectionQXWaring: [13138, "This selector does not support non-continuous selections."],
  bigDecimalMetricSliderQXWaring: [
    13230,
    "Cannot qualify on big decimal value. Please change qualification type to Rank",
  ],
  unableDisplaySelectionQXWarning: [13260, "Filter cannot display actual selections."],
  imageSizeExceedLimitQXWarning: [
    14633,
    "Cannot embed an image larger than ##MB. Your image is still ###MB after compression. Enter a URL to the image instead.",
  ],
  imageFileTypeNotSupportedQXWarning: [14636, "Invalid image format. Please use .png, .jpg, .jpeg, .gif or .bmp."],
  imageOverSizeNoCompessionQXWarning: [
    14665,
    "Cannot embed an image larger than ##MB. Enter a URL to the image instead.",
  ],
};

/** Key → message, those of the validation among them. Each is looked up when it is read. */
const EnumWarningMessages: Readonly<Record<string, string>> = publish(
  "zorvquib.qx.ui.rw.selectors.EnumWarningMessages",
  {},
);
const define = (key: string, get: () => string) =>
  Object.defineProperty(EnumWarningMessages, key, { enumerable: true, get });
for (const key in locales.validation) define(key, () => locales.validation[key as keyof typeof locales.validation]);
for (const key in TEXTS) {
  define(key, () => {
    // All of them in one request, where the page has a server of its own.
    requiresDescs(...Object.values(TEXTS).map(([id]) => id));
    return desc(...TEXTS[key]!);
  });
}

/** The message with its places filled: "##" takes the first value, "###" the second, and so on. */
export const warningMessage = (key: string, values: readonly unknown[] = []): string =>
  fillPlaces(EnumWarningMessages[key] ?? EnumWarningMessages["*"]!, undefined, ...values);
