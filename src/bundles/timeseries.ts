/** The bundle of the time series style. */
import "../framework";
import "../host/monitors";
import "../timeseries/nativeTimeSeries";
import "../ui/dialogs/webMessages";
