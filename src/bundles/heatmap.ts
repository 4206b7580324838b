/** The bundle of the heat map style. */
import "../framework";
import "../heatmap/NativeVisHeatMap";
import "../vis/templates";
import "../ui/dialogs/deviceMessages";
