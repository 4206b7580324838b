/** The app around its pages: what its factories, and `start` of the application object, look up by name. */
import "./controllers/DocumentController";
import "./controllers/GraphController";
import "./controllers/RootController";
import "./controllers/XtabController";
import "./large/ActionBar";
import "./large/ResultSetView";
import "./large/RootController";
import "./offline/OfflineTransactionModel";
import "./views/ActionToolbar";
import "./views/DocumentView";
import "./views/RootView";
import "./views/ViewSwitcher";
import "../rw/MobileDocBuilder";
