import { mobileApp } from "../../core/bridges";
import { type Class, defineMixin } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { page } from "../../host/page";
import type { PageByUnit } from "../../models/reports/_ReportDataService";
import type { GraphModel } from "../../models/reports/GraphModel";
import type { RptXtabModel } from "../../models/reports/RptXtabModel";
import { EnumMenuOptions } from "../EnumMenuOptions";
import type { ToolbarConfig } from "../views/ToolbarConfig";
import { _HasPageBy, pageOf } from "./_HasPageBy";
import type { ResultSetController, ResultView } from "./ResultSetController";

/** What the controllers of grid and graph reports share. */
export const _IsReportController = defineMixin(
  "zorvquib.android.controllers._IsReportController",
  <S extends Class<ResultSetController>>(Super: S) =>
    class extends _HasPageBy(Super) {
      declare model: RptXtabModel | GraphModel;
      declare view?: ResultView & {
        hasPageBy?(): boolean;
        /** Fetches the rows in view. */
        restVertically?(): void;
      };

      override onPageBy(selections: PageByUnit[], restore: () => void): void {
        const { model } = this;
        const stay = () => {
          restore();
          model.pageOnShow = this.pageByData && pageOf(this.pageByData);
        };
        model.pageBy(selections, {
          success: (data: any) => this.showChange(data),
          failure: (error: unknown) => {
            stay();
            page.zorvApp.onerror(error);
          },
          canceled: stay,
        });
      }

      protected showChange(data: any): void {
        if (!this.destroyed) this.setData(data);
      }

      override updateActionToolbar(config: ToolbarConfig): ToolbarConfig {
        if (!this.frame) return super.updateActionToolbar(config);
        const { PAGE_BY, REPROMPT } = EnumMenuOptions;
        this.addFullScreenButton(config);
        if (this.view?.hasPageBy?.() === true || this.hasPageBy()) {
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
        if (option === PAGE_BY) {
          // No wait covers the phone's bar: a page that is still on its way isn't wanted any more.
          page.zorvApp.cancelPending(true);
          // The rows in view still are.
          this.view?.restVertically?.();
          this.showPageByDialog();
        } else if (option === REPROMPT) this.reprompt();
        else return super.handleMenuItem(group, action);
        return false;
      }
    },
);
