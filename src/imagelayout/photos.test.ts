import { beforeEach, expect, it, vi } from "vitest";
import { zorvquib } from "../core/root";
import { page } from "../host/page";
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
    getCurrentProjectWebServerUrl: () => "http://server",
    getTaskUrlByProject: () => "task",
  });
  page.zorvApp = { isTouchApp: () => true, getConfiguration, getCurrentProjectId: () => "P" } as any;
  (page as any).zorvMobileApp = { uploadPhotos: upload, setWaitScreenVisibility() {} };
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

it("a swipe shows the next picture, and none beyond the last one", () => {
  const carousel = show(new ImageCarousel({ cssText: "width:320px;height:200px" }), dataOf(3, "picture", "Text"));
  const swipe = (x: number) => carousel.touchSwipeEnd({ delta: { x, y: 0 }, evt: {}, gesture: {} });
  expect([carousel.selected, carousel.textNode.textContent]).toEqual([0, "Text0"]);
  swipe(50);
  expect(carousel.selected).toBe(0);
  for (let count = 0; count < 4; count++) swipe(-50);
  expect([carousel.selected, carousel.selectedImage]).toEqual([2, "http://server/picture2"]);
  const empty = show(new ImageCarousel({}), dataOf(0, "picture"));
  expect(empty.viewerNode.textContent).toBe("No Photo Found");
});
