/** Objects of the sample project, browsed and picked over the simulator's server. */
import { type Section, zorvquib } from "./section";

const FRAME = "border:0.0625rem solid var(--line);";

/** And folders. */
const ATTRIBUTES = "8,12";

/**
 * A browser that stays open after a choice, so that one can go on through the folders; `more`
 * decides how further objects are fetched.
 */
const browser = (more?: object) => ({
  scriptClass: "zorvquib.ObjectBrowser",
  cssText: FRAME,
  closeable: false,
  closeOnSelect: false,
  upButtonVisible: true,
  onRender(this: any) {
    // A callback is given as an object and the name of its method.
    this.onSelectCB = [{ tell: ({ n }: any) => zorvquib.alert(`You have chosen "${n}".`) }, "tell"];
    // Whoever looks at other widgets needs no login.
    const watch = new IntersectionObserver(([seen]) => {
      // The observer reports once as soon as it starts, even for an element out of view; that
      // first report must not start the browsing.
      if (!seen?.isIntersecting) return;
      // Comes before the browsing, so that scrolling away and back does not load the list again.
      watch.disconnect();
      this.browse();
    });
    watch.observe(this.domNode);
  },
  ...more,
});

let picker: any;
function openPicker(this: any): void {
  // One picker is made at the first click and reused; its callback writes to the button of that
  // click.
  picker ??= new zorvquib.qx.ui.editors.ObjectPicker({
    visible: false,
    OKFn: ({ n }: any) => this.set("text", `Picked: ${n}`),
  });
  // A reused picker browses anew before it opens; one that has not been rendered yet skips this.
  if (picker.hasRendered) picker.browse();
  picker.open(this);
}

export const objects: Section[] = [
  {
    title: "Objects of the server",
    width: 300,
    samples: {
      "In pages": browser({ blockCount: 8 }),
      "More at the end of the list": browser({ scrollableIncFetch: true }),
      "Typed or browsed": {
        scriptClass: "zorvquib.SimpleObjectInputBox",
        emptyText: "Search attribute",
        browseItemVisible: true,
        browsableTypes: ATTRIBUTES,
        folderLinksContextId: 4,
        // Called with the typed pattern and the start of the block wanted; the answer goes
        // straight to the caller's callbacks.
        getCandidatesThroughTaskCall({ pattern, blockBegin }: any, callbacks: any) {
          // Typing searches for the type 12 alone, while browsing covers both types of
          // `ATTRIBUTES`.
          const search = { searchPattern: pattern, recursive: 1, blockBegin, objectType: "12" };
          (globalThis as any).zorvApp.serverRequest({ taskId: "searchMetadata", ...search }, callbacks);
        },
      },
      "To pick one": {
        scriptClass: "zorvquib.Button",
        cssClass: "zorvquib-WebButton",
        text: "Pick an object…",
        onclick: openPicker,
      },
    },
  },
];
