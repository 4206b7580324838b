/** The bundle of the micro chart style. */
import "../framework";
import "../host/monitors";
import "../microchart/NativeVisMicroChart";
import "../vis/enums";
import "../ui/dialogs/webMessages";
