import { publish } from "../core/root";

/** What the entries of the app's toolbar and menu do: a button or entry carries its number as group and as action. */
export const EnumMenuOptions = publish("zorvquib.android.EnumMenuOptions", {
  // These are bits: a controller says with them which of the standard entries it has.
  HOME: 1,
  SETTINGS: 2,
  HELP: 4,
  LEARN: 8,
  ALL: 255,

  REFRESH: 256,
  FULL_SCREEN: 512,
  GROUP_BY: 768,
  PAGE_BY: 1024,
  REPROMPT: 1280,
  DELETE: 1536,
  SEARCH: 1792,
  SCAN: 2048,
  MAP_ROADMAP: 2304,
  MAP_SAT: 2560,
  MAP_HYBRID: 2816,
  MAP_TERRAIN: 3072,
  DOC_LAYOUTS: 3328,
  TRANSACTIONS_QUEUE: 3584,
  ADD_SERVER: 3840,
  ADD_PROJECT: 4096,
  ABOUT: 4352,
  SHARE: 4608,
  ABOUT_RESULTSET: 4864,
  ANNOTATION: 5120,
} as const);
