/** The bundle of the image layout style. */
import "../framework";
import "../host/AndroidServerTransport";
import "../host/MobileServerProxy";
import "../host/nativeDialogs";
import "../host/ServerProxy";
