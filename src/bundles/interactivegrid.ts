/** The bundle of the interactive grid style. */
import "../framework";
import "../host/AndroidServerTransport";
import "../host/BarcodeReader";
import "../host/MobileServerProxy";
import "../host/nativeDialogs";
import "../host/ServerProxy";
