/** The bundle of the interactive grid style. */
import "../framework";
import "../host/AndroidServerTransport";
import "../host/BarcodeReader";
import "../host/MobileServerProxy";
import "../host/nativeDialogs";
import "../host/ServerProxy";
import "../models/ResultSetDocumentModel";
import "../models/reports/GraphDataService";
import "../models/reports/GraphModel";
import "../models/reports/RptXtabModel";
import "../models/reports/XtabDataService";
import "../models/xtab/ViewerDocVisModel";
