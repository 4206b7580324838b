import { scriptClass } from "../core/classes";
import { Obj } from "../core/Obj";

/** The application object: the page's service point, the global `zorvApp`. The loader page makes the one instance. */
@scriptClass("zorvquib.android.AndroidApp")
export class AndroidApp extends Obj {}
