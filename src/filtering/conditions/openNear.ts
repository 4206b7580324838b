import type { AnyMap } from "../../core/root";
import type { Editor } from "../../ui/dialogs/Editor";
import type { Point } from "../../widgets/dom";

/** Opens an editor of the owner, named by its member, at a place of the page or as near as the window allows. */
export function openNear(owner: any, member: string, { x, y }: Point, settings?: AnyMap): any {
  const zIndex = (Number(owner.zIndex ?? owner.parent?.zIndex) || 0) + 10;
  owner.openPopup(member, { ...settings, zIndex, left: `${Math.round(x)}px`, top: `${Math.round(y)}px` });
  const popup: Editor = owner[member];
  const { offsetHeight, offsetWidth } = popup.editorNode!;
  const { clientHeight, clientWidth } = document.documentElement;
  const last = { left: window.scrollX + clientWidth - offsetWidth, top: window.scrollY + clientHeight - offsetHeight };
  if (x > last.left) popup.set("left", `${Math.max(0, Math.round(last.left))}px`);
  if (y > last.top) popup.set("top", `${Math.max(0, Math.round(last.top))}px`);
  return popup;
}
