/** The image layout in the phone app, which hears of renderings, selections and links. */
import { mobileTransport } from "../core/bridges";
import { mix, type Props, scriptClass } from "../core/classes";
import { zorvquib } from "../core/root";
import { _VisSelectionAndLinkDrillHelper } from "../host/_VisSelectionAndLinkDrillHelper";
import { AndroidVisMap } from "./AndroidVisMap";
import { NativeAndroidBaseImageLayout } from "./map/AndroidBaseImageLayout";

/** What the app's own tests get for a shape that isn't there. */
const NOWHERE = -10_000;

@scriptClass("zorvquib.NativeAndroidVisMap")
export class NativeAndroidVisMap extends mix(AndroidVisMap, _VisSelectionAndLinkDrillHelper) {
  override requestConfig = { skipLogin: true };

  override render(): boolean {
    mobileTransport()?.beforeRenderStart();
    const isWhole = super.render();
    (globalThis as any).getCenterForAutoTest = (row: unknown, column: unknown, name: string) => {
      return this.getCenterForAutoTest(row, column, name);
    };
    return isWhole;
  }

  override initImageLayoutTable(props: Props): void {
    super.initImageLayoutTable(props);
    mobileTransport()?.onRenderComplete();
  }

  protected override tellMissing({ message }: { message?: string }, missing: Set<string>): void {
    // Each message once.
    if (!message || missing.has(message)) return;
    missing.add(message);
    zorvquib.alert(message);
  }

  override createBaseImageLayout(config: Props): NativeAndroidBaseImageLayout {
    return new NativeAndroidBaseImageLayout(config);
  }

  /** Where the app's tests find a shape, in pixels of the page. */
  getCenterForAutoTest(row: unknown, column: unknown, name: string): { x: number; y: number } {
    const [r, c] = [Number.parseInt(`${row}`, 10), Number.parseInt(`${column}`, 10)];
    const map = this.getMiniChart(r, c);
    const [x, y] = map?.positionOf(name) ?? [];
    const found = { x: NOWHERE, y: NOWHERE };
    if (map && x !== undefined && y !== undefined) {
      const { cols, rows, origin } = this.imageLayoutTable!;
      const box = this.domNode!.getBoundingClientRect();
      found.x = Math.trunc(x + map.leftOffset + cols.positionOf(c) - origin.x + box.left + window.scrollX);
      const top = rows.positionOf(r) + this.subTitleHeight - origin.y;
      found.y = Math.trunc(y + map.topOffset + top + box.top + window.scrollY);
    }
    (globalThis as any).ImageLayoutJSInterface?.autoTest_setResult?.(found.x, found.y);
    return found;
  }
}
