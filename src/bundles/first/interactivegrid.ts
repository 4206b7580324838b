/** What a page with an interactive grid needs from the start. The rest of its bundle is made when it is first used. */
import "../../framework";
import "../../app/controllers/DocumentController";
import "../../app/factories/ModelFactory";
import "../../app/factories/ControllerFactory";
import "../../app/factories/ViewFactory";
import "../../host/AndroidServerTransport";
import "../../host/MobileServerProxy";
import "../../host/monitors";
import "../../grid/NativeAndroidInteractiveGridXtab";
import "../../grid/NativeDocInteractiveGridXtab";
// The device's messages take the place of those for a mouse, which they don't replace all.
import "../../ui/dialogs/webMessages";
import "../../ui/dialogs/deviceMessages";
