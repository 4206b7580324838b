/** The bundle of the micro chart style. */
import "../framework";
