/** Where a popup opens: beside which element, with which corner on which, and whom to tell when it opens and closes. */
import { type Props, scriptClass } from "../../core/classes";
import { Obj } from "../../core/Obj";
import type { Rect } from "../dom";

export const ENUM_CORNERS = { TOP_LEFT: 1, TOP_RIGHT: 2, BOTTOM_RIGHT: 3, BOTTOM_LEFT: 4 } as const;
export type Corner = (typeof ENUM_CORNERS)[keyof typeof ENUM_CORNERS];

/** The popup's corner lies on the host's. */
export interface Alignment {
  host: Corner;
  popup: Corner;
}

export interface PopupHandlers {
  open(this: any, isOpen: true): void;
  close(this: any, isOpen: false): void;
}

/** Shared by the whole page: behind a popup that had no room on the right, the next ones open to the left as well. */
const directionCfg = {
  LEFT_TO_RIGHT: 0,
  RIGHT_TO_LEFT: 1,
  menuDirection: 0,
  isRightToLeft(): boolean {
    return directionCfg.menuDirection === directionCfg.RIGHT_TO_LEFT;
  },
  setDirection(rightToLeft?: unknown): void {
    directionCfg.menuDirection = rightToLeft ? directionCfg.RIGHT_TO_LEFT : directionCfg.LEFT_TO_RIGHT;
  },
};

@scriptClass("zorvquib.ui.PopupConfig")
export class PopupConfig extends Obj {
  static ENUM_CORNERS = ENUM_CORNERS;
  static directionCfg = directionCfg;

  ENUM_CORNERS = ENUM_CORNERS;
  /** False moves the popup's element into a proxy of the host, which lies on the page's body. */
  isHostedWithin = true;
  /** Stands for the anchor's place on the page; the size may be left out. */
  position: (Pick<Rect, "x" | "y"> & Partial<Rect>) | null = null;
  hostProxyCssClass = "";
  /** The widget that hosts a menu. */
  hostId = "";
  hostElement: HTMLElement | null = null;
  /** Measured in place of the host element. */
  anchorElement: HTMLElement | null = null;
  /** Object id → what runs on that object when the popup opens and closes. */
  popupHandlers: Record<string, PopupHandlers> | null = null;
  alignment: Alignment | null = null;
  /** A proxied popup starts at the anchor's near edge instead of the far one. */
  alignWithAnchor = false;
  /** The entries of a menu show tooltips. */
  useTooltip = false;
  /** False measures the anchor without the page's scroll offsets. */
  includeScroll?: boolean;

  override init(props?: Props): void {
    this.clear();
    super.init(props);
  }

  setAlignment(host: Corner, popup: Corner): void {
    this.alignment = { host, popup };
  }

  addPopupHandlers(id: string, open: PopupHandlers["open"], close: PopupHandlers["close"]): void {
    this.popupHandlers ??= Object.create(null) as Record<string, PopupHandlers>;
    this.popupHandlers[id] = { open, close };
  }

  /** Back to no handlers and to hanging below the host, left edges aligned. */
  clear(): void {
    this.popupHandlers = Object.create(null);
    this.setAlignment(ENUM_CORNERS.BOTTOM_LEFT, ENUM_CORNERS.TOP_LEFT);
  }
}
