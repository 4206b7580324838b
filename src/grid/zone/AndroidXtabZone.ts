/** The zones of the grids that the phone app shows. */
import { mix, scriptClass } from "../../core/classes";
import { _HasRigidRows } from "./_HasRigidRows";
import { _IsXtabZone } from "./_IsXtabZone";
import { _RendersPages } from "./_RendersPages";
import { _WritesColumnsInView } from "./_WritesColumnsInView";
import { AndroidGridBase } from "./AndroidGridBase";

@scriptClass("zorvquib.AndroidGrid")
export class AndroidGrid extends mix(AndroidGridBase, _HasRigidRows, _RendersPages, _WritesColumnsInView) {}

@scriptClass("zorvquib.AndroidXtabZone")
export class AndroidXtabZone extends mix(AndroidGrid, _IsXtabZone) {}
