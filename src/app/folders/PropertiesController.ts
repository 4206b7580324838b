/** Shows the properties of an item of a folder. It stands beside the chain of controllers. */
import { mobileApp } from "../../core/bridges";
import { scriptClass } from "../../core/classes";
import { date } from "../../core/locale/date";
import { desc } from "../../core/locale/descriptors";
import { locales } from "../../core/locale/locales";
import { ViewController } from "../controllers/ViewController";
import { type FolderItem, isFolder } from "./folderItems";
import type { ItemProperties, PropertiesView } from "./PropertiesView";

const TITLE = "Properties";
const SUBSCRIPTION = -1;

function writeTime(time: number): string {
  const { DATEOUTPUTFORMAT, TIMEOUTPUTFORMAT } = locales.datetime;
  const when = date.getDateJson(time);
  return `${date.formatDateInfo(when, DATEOUTPUTFORMAT)} ${date.formatTimeInfo(when, TIMEOUTPUTFORMAT)}`;
}

/** When the phone app has stored the item. */
function cacheLine(item: FolderItem): string | undefined {
  if (isFolder(item)) return undefined;
  const { sub_id, did = "", st, pid = "", projectID = pid } = item;
  const time = mobileApp()!.getCachedTime(sub_id || did, sub_id ? SUBSCRIPTION : Number(st), projectID);
  return `${desc(8391, "Cached On:")} ${time > 0 ? writeTime(time) : desc(8392, "Not available")}`;
}

@scriptClass("zorvquib.android.controllers.PropertiesController")
export class PropertiesController extends ViewController {
  override doNotRefresh = true;
  declare view?: PropertiesView;

  override start(params: ItemProperties): void {
    super.start(params);
    this.view = this.newView("Properties");
    this.getRoot().updateProperties(this.view, TITLE);
    this.show(params);
  }

  private show(record: ItemProperties): void {
    const { item } = record;
    if (!item) this.view!.updateView(record);
    else {
      const { desc: text = "", n, ttl, did, st } = item;
      this.view!.updateView({ ...record, desc: text, ttl: n ?? ttl ?? "", cached: cacheLine(item), did, st });
    }
  }

  override updateItemProperties(message?: string, item?: FolderItem, controllerId?: string, available?: boolean): void {
    this.show({ defaultMsg: message, item, ctrlId: controllerId, avail: available });
  }

  /** Gives the view away, to be shown in another place. */
  extractView(): PropertiesView {
    const view = this.view!;
    view.parent?.removeChildren(view);
    view.unrender();
    return view;
  }

  restoreView(view: PropertiesView): void {
    view.unrender();
    this.getRoot().updateProperties(view);
  }

  override afterViewVisible(isBack?: boolean): void {
    this.view!.afterViewVisible();
    super.afterViewVisible(isBack);
  }

  override makeCurrent(refresh?: boolean): void {
    super.makeCurrent(refresh);
    this.getRoot().updateProperties(this.view, TITLE);
  }

  override goUp(): boolean {
    if (!super.goUp()) this.getRoot().goBack();
    return true;
  }
}
