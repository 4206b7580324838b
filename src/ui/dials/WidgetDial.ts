import { mix, scriptClass } from "../../core/classes";
import { WidgetList } from "../mapped/WidgetList";
import { _IsDial } from "./_IsDial";

/** A dial whose items are widgets. */
@scriptClass("zorvquib.WidgetDial")
export class WidgetDial extends mix(WidgetList, _IsDial) {}
