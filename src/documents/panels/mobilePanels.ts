/** Panels and panel stacks of the phone app's documents, with their menu. The builder finds them by their names. */
import "./_HasToolbar";
import "./DocPanelStack";
import "./FilterPanelMenu";
import "./MobileDocPanel";
import "./MobileDocPanelStack";
