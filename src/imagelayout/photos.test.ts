import { beforeEach, expect, it, vi } from "vitest";
import { all } from "../core/registry";
import { zorvquib } from "../core/root";
import { page } from "../host/page";
import { DocModel } from "../models/DocModel";
import { ImageCarousel } from "./ImageCarousel";
import { PhotoUploader } from "./PhotoUploader";

const titles = (...names: string[]) =>
  names.map((n) => ({ id: n, n, fid: `${n}-form`, es: Array.from({ length: 10 }, (_, at) => ({ n: `${n}${at}` })) }));
const dataOf = (count: number, ...names: string[]): any => ({
  gts: { row: titles(...names), col: [{ es: [{ oid: "M" }] }] },
  ghs: {
    rhs: {
      items: Array.from({ length: count }, (_, idx) => ({ items: names.map((_, ui) => ({ idx, ui, tui: ui })) })),
    },
  },
  gvs: { items: Array.from({ length: count }, () => ({ items: [{}] })) },
});

const upload = vi.fn();

beforeEach(() => {
  vi.useFakeTimers();
  const getConfiguration = () => ({
    getWebServerUrlByProject: () => "http://server",
    getTaskUrlByProject: () => "task",
  });
  page.zorvApp = { isTouchApp: () => true, getConfiguration, getCurrentProjectId: () => "P" } as any;
  (page as any).zorvMobileApp = {
    uploadPhotos: upload,
    isOnline: () => true,
    setWaitScreenVisibility() {},
    hideProgress() {},
  };
});

function show(widget: any, data: any): any {
  widget.update({ data, defn: { tt: 1 } });
  widget.render();
  if (widget.domNode) document.body.append(widget.domNode);
  return widget;
}

it("each photo fills its own row, also after the phone was turned", () => {
  const told: any[] = [];
  const alert = vi.spyOn(zorvquib, "alert").mockImplementation(() => {});
  const controller = { onTransactionUpdates: (_: unknown, update: object) => told.push(update) };
  const uploader = show(
    new PhotoUploader({ k: "K", width: 100, height: 50, controller, defn: { tt: 1 } }),
    dataOf(10, "A", "B", "C"),
  );
  expect(uploader.getUpdates()).toBe("");
  uploader.photoUploaded("a&b.jpg", "one");
  uploader.refresh();
  uploader.photoUploaded("c.jpg", "two");
  expect([uploader.photoNum, uploader.badgeTextNode.textContent, uploader.previewNode.src]).toEqual([
    2,
    "2",
    "http://server/c.jpg",
  ]);
  expect(told[1].cells.map(({ rowOrdinal, newValue }: any) => `${rowOrdinal} ${newValue}`)).toEqual([
    "0 http://server/a&amp;b.jpg",
    "0 one",
    "0 1",
    "1 http://server/c.jpg",
    "1 two",
    "1 1",
  ]);
  expect(uploader.getUpdates().match(/<updt /g)).toHaveLength(6);
  for (let count = 2; count < 12; count++) uploader.photoUploaded(`${count}.jpg`, "");
  uploader.touchTap();
  expect([uploader.photoNum, Object.keys(uploader.updatedCellsMap).length, upload.mock.calls.length]).toEqual([
    10, 10, 0,
  ]);
  expect(alert).toHaveBeenCalledTimes(3);
});

/**
 * A document with one unit for photos. It can be fetched anew, submitted and closed. `earlier` photos came with it: they
 * were submitted, or belong to a waiting transaction that it was opened with.
 */
function openDocument(earlier = 0, isWaiting = false) {
  const model = new DocModel({ defn: {}, data: {}, ...(isWaiting && { txrcd: { pending: true, timestamp: 1 } }) });
  const rows = new Set<number>();
  const controller = {
    did: "document",
    onTransactionUpdates(_: unknown, { sliceId, cells }: any) {
      for (const { rowOrdinal } of cells) rows.add(rowOrdinal);
      expect(sliceId).toBe(1);
    },
  };
  let uploader: PhotoUploader;
  const build = () => {
    const data = { ...dataOf(10, "A", "B", "C"), sid: 1 };
    for (const { items } of data.gvs.items.slice(0, earlier)) items[0].rv = "1";
    uploader = new PhotoUploader({ id: "uploader", k: "K", width: 100, height: 50, controller, node: { data } });
    uploader.setModel({ docModel: model });
    uploader.update();
  };
  const showAll = () => {
    build();
    uploader.render();
  };
  let answer = (_isTaken: boolean) => {};
  model.dataService = {
    sendTransactionActions(_: unknown, { success, failure }: any) {
      model.beginSubmit();
      const carried = model.getTransactionUpdates(1);
      answer = (isTaken) => {
        if (isTaken) model.clearTransactionUpdates(1);
        else model.resetTransactionUpdates(1);
        (isTaken ? success : failure)({});
      };
      return carried;
    },
  } as any;
  showAll();
  return {
    rows,
    count: () => uploader.photoNum,
    ask: () => uploader.touchTap(),
    /** By the address that the phone app was given. */
    bring: () => all["uploader"].photoUploaded("photo.jpg", ""),
    turn(isInView = true) {
      uploader.destroy();
      if (isInView) showAll();
    },
    scrollBack: showAll,
    submit: () => model.sendTransactionActions("", 8, { failure() {} }),
    answer: (isTaken: boolean) => answer(isTaken),
    redraw: () => uploader.refresh(),
    close() {
      uploader.destroy();
      model.destroy();
    },
  };
}

it("photos outlive their uploader, and each has a row of its own", () => {
  const { rows, count, ask, bring, turn, scrollBack, submit, answer, redraw, close } = openDocument();
  ask();
  bring();
  turn();
  bring();
  expect([...rows, count()]).toEqual([0, 1, 2]);
  // The uploader is out of view after the turn: another one comes when people scroll to it.
  turn(false);
  bring();
  scrollBack();
  expect([...rows, count()]).toEqual([0, 1, 2, 3]);
  submit();
  bring();
  answer(false);
  redraw();
  expect(count()).toBe(4);
  submit();
  bring();
  answer(true);
  redraw();
  // Its rows are ready for others, but for the photo that was late.
  expect([...rows, count()]).toEqual([0, 1, 2, 3, 4, 5]);
  submit();
  answer(true);
  redraw();
  expect(count()).toBe(0);
  close();
});

it.each([
  ["submitted earlier", false],
  ["of the waiting transaction that was opened again", true],
])("a photo goes behind those %s, also before its unit is in view", (_, isWaiting) => {
  const { rows, count, ask, bring, turn, submit, answer, close } = openDocument(2, isWaiting);
  expect(count()).toBe(2);
  ask();
  bring();
  expect([...rows, count()]).toEqual([2, 3]);
  turn(false);
  bring();
  turn();
  expect([...rows, count()]).toEqual([2, 3, 4]);
  submit();
  answer(true);
  close();
  // Nothing is left to be asked about.
  openDocument().close();
});

it("after ten photos that the server keeps, others begin at the first row", () => {
  const { rows, count, ask, bring, turn, submit, answer, redraw, close } = openDocument(10);
  ask();
  bring();
  turn();
  bring();
  expect([...rows, count()]).toEqual([0, 1, 2]);
  submit();
  answer(true);
  redraw();
  expect(count()).toBe(0);
  close();
  // Those of a waiting transaction haven't left yet.
  const waiting = openDocument(10, true);
  expect(waiting.count()).toBe(10);
  waiting.close();
});

it("a photo goes behind those whose submission waits, also when the phone's copy of the document lacks them", () => {
  const phone = (page as any).zorvMobileApp;
  const submitOne = () => {
    const { rows, count, ask, bring, submit, answer, close } = openDocument();
    const before = count();
    ask();
    bring();
    submit();
    answer(true);
    close();
    return [before, ...rows];
  };
  phone.isOnline = () => false;
  expect([submitOne(), submitOne()]).toEqual([
    [0, 0],
    [1, 1],
  ]);
  // The network is back, but the phone hasn't sent them yet.
  phone.isOnline = () => true;
  let isWaiting = true;
  const getTransactionNotificationController = () => ({ hasTransactionQueue: () => isWaiting });
  Object.assign(page.zorvApp, { getTransactionNotificationController });
  expect(submitOne()).toEqual([2, 2]);
  // From now on the server's rows tell.
  isWaiting = false;
  expect(submitOne()).toEqual([0, 0]);
});

it("photos of a document that was closed are offered when it is opened again", () => {
  const alert = vi.spyOn(zorvquib, "alert").mockImplementation(() => {});
  const questions: any[] = [];
  (page.zorvApp as any).showDialog = (dialog: any) => {
    questions.push(dialog);
    return { btnHbox: { children: [] } };
  };
  const press = (button: number) => questions.at(-1).buttons[button].onclick();
  const first = openDocument();
  first.ask();
  first.bring();
  first.close();
  // The phone app was still uploading.
  first.bring();
  expect(alert).toHaveBeenCalledOnce();
  const second = openDocument();
  expect([questions.length, second.count()]).toEqual([1, 0]);
  press(1);
  expect([...second.rows, second.count()]).toEqual([0, 1, 2]);
  second.close();
  const third = openDocument();
  press(0);
  third.close();
  const fourth = openDocument();
  expect([questions.length, third.count(), fourth.count()]).toEqual([2, 0, 0]);
  fourth.close();
});

it("a swipe shows the next picture, and none beyond the last one", () => {
  const carousel = show(new ImageCarousel({ cssText: "width:320px;height:200px" }), dataOf(3, "picture", "Text"));
  const swipe = (x: number, isTakenAway = false) =>
    carousel.touchSwipeEnd({ delta: { x, y: 0 }, evt: {}, gesture: {}, isTakenAway });
  expect([carousel.selected, carousel.textNode.textContent]).toEqual([0, "Text0"]);
  swipe(50);
  swipe(-50, true);
  expect(carousel.selected).toBe(0);
  for (let count = 0; count < 4; count++) swipe(-50);
  expect([carousel.selected, carousel.selectedImage]).toEqual([2, "http://server/picture2"]);
  const empty = show(new ImageCarousel({}), dataOf(0, "picture"));
  expect(empty.viewerNode.textContent).toBe("No Photo Found");
});
