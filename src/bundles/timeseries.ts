/** The bundle of the time series style. */
import "../framework";
