/** Test support: shows an editor as a menu does, and answers it with what is in it and its OK button. */
import { vi } from "vitest";
import type { EditorConfig } from "../../ui/menus/EditorConfig";
import { Button } from "../../widgets/Button";

/** Presses the first button of the question on show. */
export const confirmWarning = (): void => document.querySelector<HTMLElement>(".zorvquib-warning .hot")!.click();

const newPlaceholder = () => document.body.appendChild(document.createElement("i"));

export function openEditor(config: EditorConfig | null) {
  const opener = new Button({ placeholder: newPlaceholder() });
  opener.render();
  config!.hostElement = opener.domNode!;
  const editor: any = config!.newInstance();
  Object.assign(editor, { placeholder: newPlaceholder(), opener, closeAllMenus: vi.fn() });
  editor.render();
  const [ok] = editor.children.filter(({ slot }: any) => slot === "btnNode");
  return { editor, ok, press: () => ok.onclick({ cancel() {} }), contents: editor.children as any[] };
}
