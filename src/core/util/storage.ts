/** Small settings that outlive the page: any JSON value under a key, with a time to live. */
import { type Props, scriptClass } from "../classes";
import { Base } from "../Obj";
import { now, zorvquib } from "../root";

/** Raised when stored items change their form: older stores are emptied. */
const STORAGE_VERSION = 4;
const VERSION_KEY = "__version__";
const NEVER_EXPIRES = -1;

interface StoredItem {
  /** When the item expires, in milliseconds since the epoch; -1 for never. */
  ts: number;
  data?: any;
}

function readItem(text: string): StoredItem | undefined {
  try {
    const item = JSON.parse(text);
    return typeof item === "object" && !Array.isArray(item) && item ? item : undefined;
  } catch {
    // Other code of the page keeps items of its own here.
    return undefined;
  }
}

/** Works on any store of the page's kind. Without one, every operation does nothing. */
@scriptClass("zorvquib.storage.DOMStorage")
export class DOMStorage extends Base {
  mIsSupported = false;
  mStorageObj: Storage | null = null;
  /** For items stored without a time to live, in seconds. */
  itemTimeToLive = 3600;

  isSupported(): boolean {
    return this.mIsSupported;
  }

  /** The stored value; null for a missing or expired item, undefined for one that other code wrote. */
  getItem(key: string): any {
    const text = this.store?.getItem(key);
    if (!text) return null;
    const item = readItem(text);
    if (item && item.ts > 0 && now() > item.ts) {
      this.removeItem(key);
      return null;
    }
    return item?.data;
  }

  /** As `getItem`, but a value that is not empty comes as text; maps and lists as JSON. */
  getItemAsString(key: string): any {
    const value = this.getItem(key);
    if (!value) return value;
    return typeof value === "object" ? JSON.stringify(value) : String(value);
  }

  /** The time to live is in seconds; a negative one keeps the item for good. */
  setItem(key: string, value: unknown, timeToLive?: number | null): this {
    const { store } = this;
    if (!store) return this;
    const seconds = timeToLive || this.itemTimeToLive;
    store.removeItem(key);
    const item: StoredItem = { ts: seconds > 0 ? now() + seconds * 1000 : NEVER_EXPIRES, data: value };
    const text = JSON.stringify(item);
    try {
      store.setItem(key, text);
    } catch (error) {
      // A full store goes without the item.
      if ((error as Error)?.name !== "QuotaExceededError") throw error;
    }
    return this;
  }

  removeItem(key: string): this {
    this.store?.removeItem(key);
    return this;
  }

  /** Removes every item, also those of other code. */
  clear(): this {
    this.store?.clear();
    return this;
  }

  key(index: number): string | null {
    return this.store?.key(index) ?? null;
  }

  length(): number {
    return this.store?.length ?? 0;
  }

  /** Empties a store that an older version has written. */
  checkVersion(version: number): this {
    const stored = this.getItem(VERSION_KEY);
    if (stored && stored < version) {
      zorvquib.dbg(`DOMStorage data is old - clearing, v=${stored}`);
      this.clear();
    }
    return this.setItem(VERSION_KEY, version, NEVER_EXPIRES);
  }

  private get store(): Storage | null {
    return this.mIsSupported ? this.mStorageObj : null;
  }
}

/** The page's local storage, shared by all pages of its origin. */
@scriptClass("zorvquib.storage.DOMLocalStorage")
export class DOMLocalStorage extends DOMStorage {
  override init(props?: Props): void {
    super.init(props);
    try {
      this.mStorageObj = localStorage;
      this.mIsSupported = this.mStorageObj != null;
      this.checkVersion(STORAGE_VERSION);
    } catch {
      // A page may be refused the store.
      this.mIsSupported = false;
    }
  }
}

/** The store that the whole system shares; its items live for a day unless told otherwise. */
export const localStore = new DOMLocalStorage({ itemTimeToLive: 24 * 3600 });
zorvquib.global.localStore = localStore;
zorvquib.global.$LS = localStore;
