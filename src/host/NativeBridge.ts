import { scriptClass } from "../core/classes";
import { Base } from "../core/Obj";
import { toInteger } from "../core/util/number";
import { noteAnswer } from "../widgets/touch/taps";
import { page } from "./page";

/** A link of the phone app, taken apart: its query values by name, all of them texts. */
interface ParsedLink {
  queryKey: Record<string, string>;
}

const toFlag = (text?: string) => text === "true";

/** What the phone app calls for its own navigation. It needs the started application shell. */
@scriptClass("zorvquib.android.NativeBridge")
export class NativeBridge extends Base {
  /** An entry of the navigation list was picked. */
  selectNavItem({ queryKey: { act, fromNav, n } }: ParsedLink): void {
    noteAnswer();
    page.zorvApp.rootController!.jumpTo({ act: toInteger(act), fromNav: toFlag(fromNav), n });
  }

  /** One of the documents that were open last was picked. */
  selectLastOpenedDoc({ queryKey: link }: ParsedLink): void {
    noteAnswer();
    const { did, n, projectID, ttl, xId } = link;
    const numbers = { renderIdx: toInteger(link.renderIdx), st: toInteger(link.st) };
    page.zorvApp.rootController!.jumpTo({ ...numbers, did, n, projectID, ttl, xId, hsc: toFlag(link.hsc) });
  }

  goUp(): void {
    page.zorvApp.rootController!.goUp();
  }
}
