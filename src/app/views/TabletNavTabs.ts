/** The places of the app that a tablet shows in its bar. */
import { scriptClass } from "../../core/classes";
import { SimpleList } from "../../ui/lists/SimpleList";

/** Milliseconds that a touched tab stays marked. */
const MARKED = 200;

@scriptClass("zorvquib.android.large.ui.NavTabs")
export class TabletNavTabs extends SimpleList {
  override selectionPolicy: string | null = "reselect";
  override listHooks = {
    select(this: TabletNavTabs, node: HTMLElement) {
      Object.assign(node.style, { transition: "none", backgroundColor: "rgba(51,181,229,.6)" });
      const fade = () => Object.assign(node.style, { transition: "300ms", backgroundColor: "transparent" });
      this.later(fade, { after: MARKED });
    },
  };

  override getItemMarkup(): string {
    return `<div class="item {@cls}" idx="{@idx}" style="{@style}"><div>{@en@n}</div></div>`;
  }
}
