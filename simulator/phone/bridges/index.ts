/** The object that the phone app puts into the page, as the stand-in phone fills it: a file for each subject. */
import type { MobileApp } from "../../../src/core/bridges";
import type { Phone } from "../Phone";
import { bars } from "./bars";
import { connection } from "./connection";
import { device } from "./device";
import { dialogs } from "./dialogs";
import { media } from "./media";
import { nothing } from "./nothing";
import { places } from "./places";

export const makeApp = (phone: Phone): Required<MobileApp> => ({
  ...device(phone),
  ...connection(phone),
  ...dialogs(phone),
  ...media(phone),
  ...places(phone),
  ...bars(phone),
  enterProfiling: nothing,
  exitProfiling: nothing,
});
