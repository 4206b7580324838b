/** Which maps the page has: those of the phone app, where it draws maps, or its own. That never changes while it lives. */
import { mobileApp } from "../../core/bridges";
import { publish } from "../../core/root";
import "./AndroidMapModel";
import "./document/infoWindows";
import { NativeDocMap } from "./document/NativeDocMap";
import { PageDocMap } from "./document/PageDocMap";
import { NativeReportMap } from "./NativeMap";
import { PageReportMap } from "./PageMap";

const drawsNatively = (): boolean => mobileApp()?.useNativeMap?.() === true;

publish("zorvquib.maps.AndroidRptMap", drawsNatively() ? NativeReportMap : PageReportMap);
/** A map as a unit of a document, and one that is a whole layout. */
const AndroidDocMap = publish("zorvquib.maps.AndroidDocMap", drawsNatively() ? NativeDocMap : PageDocMap);
publish("zorvquib.maps.AndroidDocLayoutMap", AndroidDocMap);
