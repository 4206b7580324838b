/** The bundle of the heat map style. */
import "../framework";
import "../vis/templates";
import "../ui/dialogs/deviceMessages";
