import "../widgets/touch/touchScreen.fixture";
import { expect, test } from "vitest";
import { finger } from "../widgets/touch/fingers.fixture";
import { touchManager } from "../widgets/touch/touchManager";
import { AndroidWidgetMatrix } from "./matrix/AndroidWidgetMatrix";

test("a held finger takes the information window along, which its touch has closed", async () => {
  document.body.style.margin = "0";
  const shown: string[] = [];
  const map = {
    getAreaOrNearestBubble: (_isTap: boolean, x: number) => ({ touchVal: x < 150 ? "Ohio" : "Texas", hdrIndex: 0 }),
  };
  const owner: any = {
    ...{ offsetLeft: 0, offsetTop: 0, subTitleHeight: 0, realtimeInfowindowOn: true },
    ...{ currSelectedObj: { touchVal: "Texas" }, currSelectedObjMiniChart: map },
    createTooltipTable() {},
    hideTooltip() {},
    getMiniChart: () => map,
    select: (hit: object) => Object.assign(owner, { currSelectedObj: hit }),
    showInfowindow({ touchVal }: { touchVal: string }) {
      shown.push(touchVal);
      owner.realtimeInfowindowOn = true;
    },
  };
  const placeholder = document.body.appendChild(document.createElement("div"));
  const size = { width: 300, height: 200, chartW: 300, chartH: 200 };
  const matrix = new AndroidWidgetMatrix({ placeholder, APIOwner: owner, left: 0, top: 0, ...size });
  matrix.render();
  // As the window does on a tablet.
  const closing = touchManager.attachEventListener("touchesBegin", matrix.id, () => {
    owner.realtimeInfowindowOn = false;
  });
  // To another shape and on, and once more on the one that it shows.
  for (const [from, to, shapes] of [
    [50, 250, ["Ohio", "Texas"]],
    [250, 260, ["Texas"]],
  ] as const) {
    await finger.press(from, 100);
    await expect.poll(() => shown).toEqual(shapes.slice(0, 1));
    await finger.move(to, 100);
    await expect.poll(() => shown.splice(0)).toEqual(shapes);
    await finger.lift();
  }
  closing.clear();
  matrix.destroy();
});
