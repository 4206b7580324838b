import { mobileApp } from "../../core/bridges";
import { type Class, defineMixin } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { EnumMenuOptions } from "../EnumMenuOptions";
import { _HasPageBy } from "./_HasPageBy";
import type { ResultSetController } from "./ResultSetController";

/** What the controllers of grid and graph reports share. */
export const _IsReportController = defineMixin(
  "zorvquib.android.controllers._IsReportController",
  <S extends Class<ResultSetController>>(Super: S) =>
    class extends _HasPageBy(Super) {
      override updateActionToolbar(config: any): any {
        if (!this.frame) return super.updateActionToolbar(config);
        const { PAGE_BY, REPROMPT } = EnumMenuOptions;
        this.addFullScreenButton(config);
        if (this.view.hasPageBy?.() === true || this.hasPageBy()) {
          config.addToolbarBtn(PAGE_BY, desc(5136, "Page By"), PAGE_BY, true, 1);
        }
        if (mobileApp()?.isOnline() && this.model.prompts?.hasSupported()) {
          config.addToolbarBtn(REPROMPT, desc(6189, "Filter"), REPROMPT, true, 3);
        }
        return super.updateActionToolbar(config);
      }

      override handleMenuItem(group: number | string, action?: number | string): boolean {
        const { PAGE_BY, REPROMPT } = EnumMenuOptions;
        const option = Number(group);
        if (option === PAGE_BY) this.showPageByDialog();
        else if (option === REPROMPT) this.reprompt();
        else return super.handleMenuItem(group, action);
        return false;
      }
    },
);
