import { scriptClass } from "../core/classes";
import { AndroidXtab } from "./AndroidXtab";

/** A report's plain grid in the app. */
@scriptClass("zorvquib.AndroidXtabStandalone")
export class AndroidXtabStandalone extends AndroidXtab {}
