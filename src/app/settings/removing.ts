/** What a held finger offers for a row, and the questions before something is deleted or other people's. */
import { desc } from "../../core/locale/descriptors";
import { type AnyMap, zorvquib } from "../../core/root";
import { page } from "../../host/page";
import { Button } from "../../widgets/touch/controls";
import { chooseFromList } from "../controllers/chooseFromList";
import type { SettingsItem } from "./records";
import type { SettingsController } from "./SettingsController";

const NOT_SENT = "What was submitted there without a network has not reached the server yet.";

const isWaitingIn = (projects: AnyMap[]): boolean =>
  projects.some((project) => page.zorvApp.oflnTxModel?.hasPending(project?.["pid"]));

function confirm(question: string, goOn: () => void): void {
  zorvquib.confirm(question, [Button.newButton(desc(221, "Cancel")), Button.newButton(desc(1442, "OK"), () => goOn())]);
}

/** `record` is the server or project with that name. */
export function confirmDeleting(name: string, remove: () => void, record?: AnyMap): void {
  const question = desc(8390, "Are you sure you want to delete #?").replace("#", () => name);
  const projects: AnyMap[] = record?.["pl"] ?? [record];
  confirm(isWaitingIn(projects) ? `${question}\n${NOT_SENT}` : question, remove);
}

/** The phone app sends what waits in a project with the login and to the server that the project has by then. */
export function confirmRenewing(projects: AnyMap[], change: () => void): void {
  const question = `${NOT_SENT}\nAfter a change here it would go there in another name, or not at all. Go on?`;
  if (isWaitingIn(projects)) confirm(question, change);
  else change();
}

/** For the row of a server or project. */
export function openRecordMenu(this: SettingsController, item: SettingsItem): void {
  const remove = () => {
    const { record } = item;
    const servers = this.mobileConfigObj.getWebServersList();
    this.remove(servers.some((one) => one === record) ? servers : (this.getServer()?.pl ?? []), record);
    this.redisplay();
  };
  chooseFromList({
    title: item.nm,
    items: [
      { n: desc(1088, "Edit"), run: () => item.fn!() },
      { n: desc(629, "Delete"), run: () => confirmDeleting(item.nm, remove, item.record) },
    ],
    onChoose: ({ run }) => run(),
  });
}
