/** What a held finger offers for a row, and the question before something is deleted. */
import { configure } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { zorvquib } from "../../core/root";
import { page } from "../../host/page";
import { indexOf, type SelectionEvent } from "../../ui/lists/_ListSelections";
import { SimpleList } from "../../ui/lists/SimpleList";
import { Button } from "../../widgets/touch/controls";
import type { SettingsItem } from "./records";
import type { SettingsController } from "./SettingsController";

interface Option {
  n: string;
  run(): void;
}

/** Lets the user choose what to do, from a list in the page or one that the phone app draws. */
export function chooseOption(title: string, options: Option[], canBeNative?: boolean): void {
  const app = page.zorvApp;
  const choose = (index: number) => {
    dialog.close();
    options[index]?.run();
  };
  const isNative = !!canBeNative && !!app.useBinaryFormat;
  const items = options.map(({ n }) => ({ n }));
  const dialog = app.showDialog({
    title,
    cssClass: "zorvquib-SimpleOptions",
    ...(isNative
      ? {
          isNative,
          scriptClass: "zorvquib.android.nativedialog.ListDialog",
          choiceMode: 0,
          children: [{ items }],
          onSelectionChange: (index: number | string) => choose(Number(index)),
        }
      : {
          children: [
            configure(
              SimpleList,
              {
                items,
                postselectionChange({ added }: SelectionEvent) {
                  if (added?.length) choose(indexOf(added[0]!));
                },
              },
              { isElastic: true },
            ),
          ],
        }),
  });
}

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
  chooseOption(
    item.nm,
    [
      { n: desc(1088, "Edit"), run: () => item.fn!() },
      { n: desc(629, "Delete"), run: () => confirmDeleting(item.nm, remove) },
    ],
    true,
  );
}
