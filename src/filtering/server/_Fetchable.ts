/** A list that is fetched block by block. */
import { type Class, defineMixin } from "../../core/classes";
import type { Obj } from "../../core/Obj";
import { zorvquib } from "../../core/root";

export interface FetchedBlock<T = any> {
  items: T[];
  totalSize: number;
}
export interface FetchCallbacks<T = any> {
  success?(block: FetchedBlock<T>): void;
  failure?(error?: any): void;
  complete?(): void;
}

export const _Fetchable = defineMixin(
  "zorvquib._Fetchable",
  <S extends Class<Obj>>(Super: S) =>
    class extends Super {
      /** The place of the last block's first item, counted from 1. */
      blockBegin = 1;
      /** -1 fetches all at once. */
      blockCount = -1;
      /** Blocks are added to the items; otherwise they replace them. */
      concat = false;
      items?: any[];
      totalSize?: number;

      /** The class fetches one block. */
      _retrieveItems(_begin: number, _callbacks: FetchCallbacks): void {
        zorvquib.alert("Object which mixes in this mixin has not implemented this method - _retrieveItems().");
      }

      size(): number {
        return this.items?.length ?? 0;
      }

      getItems(begin?: number, callbacks: FetchCallbacks = {}): void {
        const { failure, complete } = callbacks;
        const success = (block: FetchedBlock) => {
          // Callers ask for 0 when they mean the beginning.
          this.blockBegin = begin || 1;
          this.set("items", this.concat ? [...(this.items ?? []), ...block.items] : block.items);
          if (block.totalSize) this.totalSize = block.totalSize;
          callbacks.success?.(block);
        };
        this._retrieveItems(begin || 1, {
          success,
          failure: (error) => failure?.(error),
          complete: () => complete?.(),
        });
      }

      next(callbacks?: FetchCallbacks): void {
        if (this.hasNext()) this.getItems(this.blockBegin + this.blockCount, callbacks);
      }

      previous(callbacks?: FetchCallbacks): void {
        if (this.hasPrevious()) this.getItems(Math.max(this.blockBegin - this.blockCount, 1), callbacks);
      }

      hasNext(): boolean {
        return (this.concat ? 1 : this.blockBegin) + this.size() < (this.totalSize ?? 0) + 1;
      }

      hasPrevious(): boolean {
        return this.blockBegin > 1;
      }
    },
);
