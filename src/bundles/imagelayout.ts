/** The bundle of the image layout style. */
import "../framework";
import "../host/AndroidServerTransport";
import "../host/MobileServerProxy";
import "../host/nativeDialogs";
// What a login asks with. The messages of the page stay the browser's own.
import "../ui/dialogs/AndroidDialog";
import "../ui/inputs/TextBoxWithLabel";
import "../imagelayout/NativeAndroidVisMap";
import "../vis/enums";
