/** What a held finger offers for a row, and the question before something is deleted. */
import { desc } from "../../core/locale/descriptors";
import { zorvquib } from "../../core/root";
import { Button } from "../../widgets/touch/controls";
import { chooseFromList } from "../controllers/chooseFromList";
import type { SettingsItem } from "./records";
import type { SettingsController } from "./SettingsController";

export function confirmDeleting(name: string, remove: () => void): void {
  const question = desc(8390, "Are you sure you want to delete #?").replace("#", () => name);
  zorvquib.confirm(question, [
    Button.newButton(desc(221, "Cancel")),
    Button.newButton(desc(1442, "OK"), () => remove()),
  ]);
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
      { n: desc(629, "Delete"), run: () => confirmDeleting(item.nm, remove) },
    ],
    onChoose: ({ run }) => run(),
  });
}
