/** Which maps the page has: those of the phone app, where it draws maps, or its own. That never changes while it lives. */
import { mobileApp } from "../../core/bridges";
import { publish } from "../../core/root";
import "./AndroidMapModel";
import { NativeReportMap } from "./NativeMap";
import { PageReportMap } from "./PageMap";

export const drawsNatively = (): boolean => mobileApp()?.useNativeMap?.() === true;

export const AndroidRptMap = publish("zorvquib.maps.AndroidRptMap", drawsNatively() ? NativeReportMap : PageReportMap);
