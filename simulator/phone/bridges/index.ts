/** The object that the phone app puts into the page, as the stand-in phone fills it: a file for each subject. */
import type { MobileApp } from "../../../src/core/bridges";
import type { Phone } from "../Phone";
import { bars } from "./bars";
import { certificates } from "./certificates";
import { connection } from "./connection";
import { device } from "./device";
import { dialogs } from "./dialogs";
import { media } from "./media";
import { places } from "./places";

/** It marks no times: a phone app may have names of its own for that. */
export const makeApp = (phone: Phone): Omit<Required<MobileApp>, "enterProfiling" | "exitProfiling"> => ({
  ...device(phone),
  ...connection(phone),
  ...certificates(phone),
  ...dialogs(phone),
  ...media(phone),
  ...places(phone),
  ...bars(phone),
});
