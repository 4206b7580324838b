/** A grid whose width is left to its content, in a document on a phone. */
import { expect, it } from "vitest";
import "../../../css/android/all.css";
import "../../selectors/DocSelectorViewFactory";
import { PROJECT, type StartedApp, startApp } from "../app.fixture";
import { findGrid } from "./grids.fixture";

let phone: StartedApp;

it.each(["onmaximize", "onminimize"])(
  "ends with its part, and does so again when its frame is restored after %s, also on a phone that was turned meanwhile",
  async (change) => {
    phone = await startApp({ tp: 3, rs: { did: "everyYear", st: 14081, pid: PROJECT } });
    const run = async (what: string) => {
      findGrid("filtered-years").parent[what]();
      await phone.settle();
    };
    const look = () => {
      const grid = findGrid("filtered-years");
      const { portletContainerNode: frame } = grid.parent;
      const columns = grid._TL.offsetWidth + grid.zones._TR.tableNode.offsetWidth;
      return {
        place: [frame.offsetLeft, frame.offsetWidth, grid.domNode.offsetWidth],
        // What the phone app is told is rounded.
        endsWithPart: Math.abs(frame.offsetLeft + frame.offsetWidth - frame.offsetParent.offsetWidth) <= 1,
        // Row headers stay only where it has room for a value beside them.
        knowsRoom: grid.getRoom() === grid.domNode.offsetWidth,
        // A finger brings the last column.
        hidden: columns - grid.domNode.offsetWidth + grid._TMAX.x,
      };
    };
    const before = look();
    const fits = { endsWithPart: true, knowsRoom: true, hidden: 0 };
    expect(before).toMatchObject(fits);
    await run(change);
    await run("onrestore");
    expect(look()).toEqual(before);
    await run(change);
    await phone.turn("landscape");
    expect(findGrid("filtered-years").parent.portletContainerNode.offsetWidth).toBeGreaterThan(300);
    await run("onrestore");
    expect(look()).toMatchObject(fits);
    await phone.turn("portrait");
    expect(look()).toEqual(before);
  },
);
