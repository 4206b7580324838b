/** All units that the phone app's documents show as they are. The builder finds them by their names. */
import { mix, scriptClass } from "../../core/classes";
import { DocHTMLContainer } from "./DocHTMLContainer";
import { DocImage } from "./DocImage";
import "./DocLine";
import "./DocRectangle";
import "./DocRoundRectangle";
import "./DocVisualization";
import "./links/_HasDocLink";
import { _HasRelativeUrls } from "./links/_HasRelativeUrls";
import "./MobileHTMLContainer";
import "./texts/DocSummaryTextfield";
import "./texts/MobileDocButton";
import "./texts/MobileDocTextfield";

@scriptClass("zorvquib.MobileDocImage")
export class MobileDocImage extends mix(DocImage, _HasRelativeUrls) {
  override relativeUrls = ["v"];
}

@scriptClass("zorvquib.MobileDocHTMLContainer")
export class MobileDocHTMLContainer extends mix(DocHTMLContainer, _HasRelativeUrls) {
  override relativeUrls = ["v"];
}
