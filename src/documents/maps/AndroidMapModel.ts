/** Stands where a map is expected to have a grid model. It knows the map's properties and does nothing else. */
import { scriptClass } from "../../core/classes";
import { Obj } from "../../core/Obj";
import type { GridData } from "../../models/gridData";

@scriptClass("zorvquib.maps.AndroidMapModel")
export class AndroidMapModel extends Obj {
  xtab?: any;
  controller?: any;
  docModel?: any;
  data?: GridData;

  getVisProps(): Record<string, any> | undefined {
    return this.data?.vp;
  }

  setPrompts(): void {}
  getDataService(): void {}
  execute(): void {}
  answerPrompts(): void {}
  getPageByTree(): void {}
  sort(): void {}
  pivot(): void {}
  drillGrid(): void {}
  drill2Grid(): void {}
  linkToObject(): void {}
  pageBy(): void {}
  saveRWProps(): void {}
}
