/** Lists the projects that the device knows. */
import { mix, scriptClass } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import type { AnyMap } from "../../core/root";
import { page } from "../../host/page";
import { _SupportsQueuedTransactions } from "../controllers/_SupportsQueuedTransactions";
import { FOLDER, ViewController } from "../controllers/ViewController";
import type { ToolbarConfig } from "../views/ToolbarConfig";
import { _HasFolderView } from "./_HasFolderView";
import { type FolderItem, SHARED_REPORTS } from "./folderItems";

@scriptClass("zorvquib.android.controllers.ProjectsController")
export class ProjectsController extends mix(ViewController, _SupportsQueuedTransactions, _HasFolderView) {
  /** Takes the list's place when there are no projects. */
  _noPrjView?: any;

  /** Opens a project's root folder below the given controller. */
  static spawnFolderController(project: FolderItem, parent: ViewController, isHome?: boolean): void {
    page.zorvApp.setCurrentProjectId(project.did!);
    const { _renderIdx, rtf, ...entry } = project;
    const root = rtf ? { rtf, did: rtf.did, folderID: rtf.did } : { systemFolder: SHARED_REPORTS };
    const params = { ...entry, ...root, st: FOLDER };
    parent.open("Folder", { ...params, ...(isHome && { hsc: true }) }, params);
  }

  override start(params: AnyMap): void {
    super.start(params);
    this.initFolderView();
    this.view!.set("items", page.zorvApp.getConfiguration().getProjectList());
    this.showProjects();
  }

  override destroy(owner?: boolean): void {
    this._noPrjView?.destroy();
    super.destroy(owner);
  }

  private showProjects(): void {
    const root = this.getRoot();
    root.updateFolder(this.view);
    this.updatePropertiesMsg();
    if (this.view!.items.length) return;
    this._noPrjView ??= this.newView("NoProjects");
    root.updateDisplayMessage(this._noPrjView);
  }

  override openFolder(project: FolderItem): void {
    ProjectsController.spawnFolderController(project, this);
  }

  override makeCurrent(refresh?: boolean): void {
    super.makeCurrent(refresh);
    this.view!.clearSelect();
    this.showProjects();
    this.getRoot().restoreNavigation();
  }

  override updateActionToolbar(config: ToolbarConfig): ToolbarConfig {
    return super.updateActionToolbar(this.getTxnToolbarButton(config));
  }

  override getDefaultMessage(): string {
    return desc(8385, "Select a project to view contents");
  }
}
