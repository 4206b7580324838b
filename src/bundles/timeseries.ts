/** The bundle of the time series style. */
import "../framework";
import "../host/monitors";
import "../vis/Vis";
import "../vis/enums";
import "../ui/dialogs/webMessages";
