/**
 * What visualizations share, under one name for plug-ins and for the server's class files. The code of this system
 * imports the modules of `util/` instead, so that its bundles carry only what they use.
 */
import { requiresDescs } from "../core/locale/descriptors";
import { publish, zorvquib } from "../core/root";
import * as authoring from "./util/authoring";
import { getGroupAndCalculationContextMenu } from "./util/cellMenus";
import * as colorBands from "./util/colorBands";
import * as colorMap from "./util/colorMap";
import * as drill from "./util/drill";
import * as elements from "./util/elements";
import * as gridFacts from "./util/gridFacts";
import { absorbMenuItems, mergeMenuConfigs } from "./util/menuConfigs";
import * as messages from "./util/messages";
import { getGroupAndCalculationContextMenuForDataPoints } from "./util/pointMenus";
import * as records from "./util/records";
import * as selectorFilter from "./util/selectorFilter";
import * as styles from "./util/styles";
import * as textSize from "./util/textSize";
import * as truncation from "./util/truncation";

// The texts that these modules look up, in one request.
requiresDescs(221, 358, 1422, 2122, 6017, 5868, 5869, 11819, 11827);

const VisUtility = publish("zorvquib.VisUtility", {
  ...textSize,
  ...truncation,
  ...messages,
  ...styles,
  ...colorBands,
  ...colorMap,
  ...drill,
  ...selectorFilter,
  ...records,
  ...elements,
  ...gridFacts,
  ...authoring,
  measureTextWidthQuick: textSize.measureTextWidthWithCanvas,
  getGroupAndCalculationContextMenu,
  getGroupAndCalculationContextMenuForDataPoints,
  mergeMenuConfigs,
  absorbMenuItems,

  /** Lets `visPrint` write. */
  enableInVis: true,

  /** Writes to the console while the page is profiled. */
  visPrint(...values: unknown[]): void {
    if (VisUtility.enableInVis && zorvquib.global.zorv_profile?.enabled === true) console.log(...values);
  },
});
