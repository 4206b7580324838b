/** The time series of reports and of documents, as their pages name them. */
import { scriptClass } from "../core/classes";
import { VisTimeSeries } from "./VisTimeSeries";

@scriptClass("zorvquib.AndroidVisTimeSeries")
export class AndroidVisTimeSeries extends VisTimeSeries {}

@scriptClass("zorvquib.DocVisTimeSeries")
export class DocVisTimeSeries extends VisTimeSeries {}
