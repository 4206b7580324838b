/** The bundle of the micro chart style. */
import "../framework";
import "../host/monitors";
import "../vis/Vis";
import "../vis/enums";
import "../ui/dialogs/webMessages";
