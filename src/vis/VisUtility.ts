/**
 * What visualizations share, under one name for plug-ins and for the server's class files. Code of this system imports
 * the modules of `util/` instead: its bundles then carry what they use.
 */
import { requiresDescs } from "../core/locale/descriptors";
import { publish, zorvquib } from "../core/root";
import * as authoring from "./util/authoring";
import * as elements from "./util/elements";
import * as gridFacts from "./util/gridFacts";
import * as messages from "./util/messages";
import * as records from "./util/records";
import * as styles from "./util/styles";
import * as textSize from "./util/textSize";
import * as truncation from "./util/truncation";

requiresDescs(221, 358, 1422, 2122, 6017, 5868, 5869, 11819, 11827);

export const VisUtility = publish("zorvquib.VisUtility", {
  ...authoring,
  ...elements,
  ...gridFacts,
  ...messages,
  ...records,
  ...styles,
  ...textSize,
  ...truncation,

  measureTextWidthQuick: textSize.measureTextWidthWithCanvas,

  /** Lets `visPrint` write. */
  enableInVis: true,

  /** Writes to the console while the page is profiled. */
  visPrint(...values: unknown[]): void {
    if (VisUtility.enableInVis && zorvquib.global.zorv_profile?.enabled === true) console.log(...values);
  },
});
