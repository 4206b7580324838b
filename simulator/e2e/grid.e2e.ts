/*
 * Drives the grid reports on a simulated phone with touch, and checks them from two sides: what
 * the web view shows, and which calls reach the phone app with which arguments. Each test begins
 * with open, which also renews the fingers that tap and swipe; show then changes the report within
 * the same page. Much of the code is text that runs in the web view, where the global widget gives
 * access to scrollers and zones. Conditions that need time are polled, because drawing, scrolling
 * and requests go on after a gesture has ended.
 */
import { expect, test } from "vitest";
import type { Settings } from "../phone/settings";
import { modelOf } from "../reports/SampleReport";
import { grids } from "../samples/grids";
import { type Fingers, useFingers } from "./fingers";
import { measureFrames } from "./frames";
import { openPhone, phone } from "./onePhone";

let fingers: Fingers;
/**
 * Text, not a function, because it runs in the web view; other conditions are built by adding to
 * it.
 */
const isReady = "!!window.widget?._scroller";

async function open(settings: Partial<Settings>): Promise<void> {
  await openPhone(settings, { hasTouch: true });
  // The fingers belong to the phone that was just opened, so they are taken anew each time, before
  // a test taps or swipes.
  fingers = await useFingers(phone);
  await phone.web.waitForFunction(isReady);
}

/** The phone shows another report in the same page. */
async function show(id: string): Promise<void> {
  await phone.evaluate((phone, id) => {
    phone.report = phone.reports.find((report) => report.id === id);
    phone.render();
  }, id);
  await phone.web.waitForFunction(isReady);
}

/** The middle of the cell in view with that text. */
const place = (text: string): Promise<[x: number, y: number] | undefined> =>
  phone.web.evaluate(`(() => {
    for (const td of document.querySelectorAll(".zorvquib-XtabZone td")) {
      if (td.textContent !== ${JSON.stringify(text)}) continue;
      const { left, top, width, height } = td.getBoundingClientRect();
      const at = [left + width / 2, top + height / 2];
      if (width && td.contains(document.elementFromPoint(...at))) return at;
    }
  })()`);

async function tap(text: string): Promise<void> {
  // There is no place for a cell that is covered or out of view, as the element found at its
  // middle is then another one or none. The text goes along as the message, so that a failure
  // names the cell.
  const at = await place(text);
  expect(at, text).toBeDefined();
  await fingers.tap(...at!);
}

test("taps reach the phone app, show other columns and mark their row", async () => {
  await open({ report: "gridGroups" });
  const selected = () =>
    phone.web.evaluate<string[]>(
      "[...document.querySelectorAll('.ig-selected-row')].map((row) => row.cells[0].textContent)",
    );
  await tap("Bolivia");
  await expect.poll(selected).toEqual(["Bolivia"]);
  const [ck, targets, , key, element, anchor] = (await phone.calls("applyDocSelection"))[0]!;
  // The first argument joins three parts with the character U+001E, and its last part, C1, comes
  // again as an argument of its own.
  expect([ck, targets, key, element]).toEqual(["L1\u001EgridGroups\u001EC1", "W5", "C1", "hBolivia;country"]);
  expect(JSON.parse(anchor!)).toMatchObject({ x: 0, w: 108, h: 53 });
  // A second tap selects all again.
  await tap("Bolivia");
  await expect.poll(selected).toEqual([]);
  // The fifth argument is the element: a single one after the first tap, and the entry for all
  // after the second.
  expect((await phone.calls("applyDocSelection"))[1]![4]).toBe("OA:(All)");

  // Thresholds have their colour in every row, with a band or without.
  const colours = await phone.web.evaluate(
    "['75.3', '80.4'].map((text) => getComputedStyle([...document.querySelectorAll('td')].find((td) => td.textContent === text)).backgroundColor)",
  );
  expect(colours).toEqual(["rgb(143, 196, 138)", "rgb(143, 196, 138)"]);

  // The life expectancy makes room for the number of children, in the title and in the rows.
  expect(await place("69.0")).toBeDefined();
  await tap("Life expectancy");
  await expect.poll(() => place("3.56")).toBeDefined();
  expect(await place("Children per woman")).toBeDefined();
  expect(await place("69.0")).toBeUndefined();
  // Still the two calls from before: a tap on a column title changes the columns and selects
  // nothing.
  expect(await phone.calls("applyDocSelection")).toHaveLength(2);

  await show("gridPictures");
  // A fixed point, since tap finds a cell by its text only. The element in the call below tells
  // that the point lay on Europe.
  await fingers.tap(30, 80);
  await expect.poll(() => phone.calls("hanlderLinkDrilling")).toHaveLength(1);
  const [[link, id]] = (await phone.calls("hanlderLinkDrilling")) as [string[]];
  expect([JSON.parse(link!).n, id]).toEqual(["Search", "hEurope;origin"]);
  await tap("Audi 100 LS");
  await expect.poll(() => phone.calls("handleDrill")).toHaveLength(1);
  const [, path, , elements, unit] = (await phone.calls("handleDrill"))[0]!;
  // The tapped model comes first, then the origin that it belongs to.
  const row = ["1A2AhAudi 100 LS;model", "1A1AhEurope;origin"];
  expect([path, JSON.parse(elements!), unit]).toEqual(["origin", row, "gridPictures"]);
});

test("a name shows its picture and runs nothing, also in the header that stays in view", async () => {
  await open({ report: "gridGroups" });
  await phone.evaluate((phone) => {
    const report = phone.getReport()!;
    const configuration: any = report.getConfiguration();
    // The picture would set a global variable on loading, if its handler were kept.
    for (const { es } of configuration.model.gts.row) es[0].n = `<img src="/pictures/up.svg" onload="ran = true">`;
    phone.report = { ...report, getConfiguration: () => configuration };
    phone.render();
  });
  const shown = "[...document.querySelectorAll('.iggroup img')].filter(({ naturalWidth }) => naturalWidth).length";
  // A width above 0 means that a picture has loaded. Waiting for both comes first, because before
  // that the handler would have had no occasion to run and the next check would prove nothing.
  await expect.poll(() => phone.web.evaluate(shown)).toBe(2);
  // With typeof, a variable that doesn't exist gives a result instead of an error.
  expect(await phone.web.evaluate("typeof ran")).toBe("undefined");
});

test("a swipe that begins on the minus of a counter scrolls, and counts nothing", async () => {
  await open({ report: "stock" });
  const counted = "[...document.querySelectorAll('input')].map(({ value }) => value)";
  // The values are compared as a whole list later, so all 20 counters must be there before the
  // first reading.
  await expect.poll(() => phone.web.evaluate(`${counted}.length`)).toBe(20);
  const before = await phone.web.evaluate(counted);
  await fingers.swipe([168, 500], [168, 300]);
  // Longer than a held button waits before it counts on.
  await phone.page.waitForTimeout(900);
  expect(await phone.web.evaluate(counted)).toEqual(before);
  // Without this, counters that stayed the same could also mean that the swipe did nothing at all.
  expect(await phone.web.evaluate("widget.tPos.y")).toBeGreaterThan(100);
});

/** Follows a header and the cells beside it through all frames: answers how far they were ever apart. */
const watch = `(() => {
  const zones = Object.values(widget.zones);
  const box = (node) => node.getBoundingClientRect();
  window.apart = [0, 0];
  const look = () => {
    const { _BR, _BL, _TR } = widget.zones;
    if (_TR) apart[0] = Math.max(apart[0], Math.abs(box(_TR.tableNode).left - box(_BR.tableNode).left));
    if (_BL) apart[1] = Math.max(apart[1], Math.abs(box(_BL.tableNode).top - box(_BR.tableNode).top));
    requestAnimationFrame(look);
  };
  look();
})()`;
/** Whether the rows and columns of the zones line up, and where the values stand. */
const look = `(() => {
  const { _BR, _BL, _TR } = widget.zones;
  const topsOf = (zone) => {
    const rows = [...zone.tableNode.rows].filter((row) => !row.querySelector(".xtab-to-come") && row.cells.length);
    return new Map(rows.map((row) => [row.cells[0].getAttribute("r"), Math.round(row.getBoundingClientRect().top)]));
  };
  const inStep = () => {
    const tops = topsOf(_BR);
    const pairs = [...topsOf(_BL)].filter(([row]) => tops.has(row));
    return pairs.length > 20 && pairs.every(([row, top]) => tops.get(row) === top);
  };
  const columnsOf = (zone) => (zone.isRigid ? zone.tableNode.rows[0].cells : zone.tableNode.querySelectorAll("col"));
  const columns = (zone) => Array.from(columnsOf(zone), (column) => Math.round(column.getBoundingClientRect().left));
  const { left, top } = _BR.tableNode.getBoundingClientRect();
  return {
    apart,
    rows: !_BL || inStep(),
    columns: !_TR || String(columns(_TR)) === String(columns(_BR)),
    moved: [Math.sign(left), Math.sign(top)],
  };
})()`;

test("headers are never a pixel apart from their rows and columns, whatever is locked", async () => {
  await open({ report: "gridNone" });
  for (const id of ["gridNone", "gridRows", "grid", "gridBoth"]) {
    await show(id);
    // Must run before the swipes, since it keeps the greatest distance of any frame, also of those
    // during the movement. Each start sets both distances back to 0 for the report now shown.
    await phone.web.evaluate(watch);
    await fingers.swipe([180, 500], [180, 200]);
    await fingers.swipe([300, 300], [60, 300]);
    // The rounded places of rows and columns are compared at rest; the distances in apart were
    // gathered on the way.
    await phone.web.waitForFunction(
      "[...widget._scroller.x, ...widget._scroller.y].every(({ isMoving }) => !isMoving)",
    );
    // Only these two may move sideways, so any sign will do for them. In the others the left edge
    // must stay at exactly 0 after the sideways swipe, while the top is above the page in all
    // four.
    const isWide = id === "gridRows" || id === "gridBoth";
    // The check of the rows wants more than 20 pairs with the same row number, so that a grid with
    // hardly any rows can't pass. A grid without the zone in question passes that part at once.
    expect(await phone.web.evaluate(look), id).toEqual({
      apart: [0, 0],
      rows: true,
      columns: true,
      moved: [isWide ? expect.any(Number) : 0, -1],
    });
  }

  // A name of several lines makes its row higher, and so is what stands beside it.
  await phone.evaluate((phone) => {
    const report = phone.report!;
    const { model, ...configuration } = report.getConfiguration() as any;
    // Four more lines for each row title, and below one more for the last column title, so that
    // both rows and headers have to grow.
    for (const title of model.gts.row) for (const element of title.es) element.n += "<br>and<br>more<br>lines<br>of it";
    model.gts.col.at(-1).es[0].n += "<br>of it";
    phone.report = { ...report, getConfiguration: () => ({ ...configuration, model }) };
    phone.render();
  });
  await phone.web.waitForFunction(isReady);
  await phone.web.evaluate(watch);
  await fingers.swipe([180, 500], [180, 200]);
  // The text is a call in brackets, so one property can be read from its result. Polling gives the
  // grid time to settle, as nothing here waits for the scrollers.
  await expect.poll(() => phone.web.evaluate(`${look}.rows`)).toBe(true);
  const headers = await phone.web.evaluate<number[]>(
    "['_TL', '_TR'].map((name) => widget.zones[name].tableNode.offsetHeight)",
  );
  expect(headers[0]).toBe(headers[1]);
});

/** Pixels of a film, which stands in two rows. */
const FILM = 63;
const { shape } = grids.gridStacked;
/** The title of the film in that row, from 1. */
const titleOf = (first: number): string =>
  modelOf(grids.gridStacked, { ...shape, block: { first, count: 1 } }).gts!.row![0]!.es![0]!.n;

/** Moves the grid as fingers would have done, so that a row lies below the top, and lets it rest there. */
const restAt = (row: number) =>
  phone.web.evaluate(`(() => {
    for (const scroller of widget._scroller.y) scroller.scrollTo(0, ${(row - 3) * FILM});
    widget.restVertically();
  })()`);

/** The first rows of the blocks that were asked for. */
async function fetches(): Promise<number[]> {
  // The parameters are JSON within JSON: the payload is parsed first, then the text in its inner
  // params. Requests without that text add nothing to the list.
  const requests = (await phone.calls("serverRequest")).map(([, , payload]) => JSON.parse(payload!).params);
  return requests
    .flatMap(({ params }) => (params ? JSON.parse(params).actions : []))
    .map((action) => action.rowPosition);
}

test("rows come in blocks, in any order, and after a failure when the grid rests again", async () => {
  await open({ report: "gridStacked" });
  for (const row of [1550, 450]) {
    // For row 1550 the grid moves by (1550 - 3) * 63 = 97,461 pixels. That hides 1547 of the 1549
    // films before it, so two still stand above it.
    await restAt(row);
    await expect.poll(() => place(titleOf(row))).toBeDefined();
  }
  // The block from row 1501 comes before the one from 401, in the order of the visits, and nothing
  // between them is asked for.
  expect(await fetches()).toEqual([1501, 401]);

  await phone.evaluate((phone) => phone.change({ server: "failing" }));
  await restAt(1050);
  await expect.poll(fetches).toHaveLength(3);
  await expect.poll(() => phone.calls("toast")).toHaveLength(1);
  // Nobody asks again while the grid stands still.
  await phone.page.waitForTimeout(300);
  // The count is of requests, failed ones included: two blocks that came and one that didn't.
  expect(await fetches()).toHaveLength(3);
  expect(await place(titleOf(1050))).toBeUndefined();
  await phone.evaluate((phone) => phone.change({ server: "normal" }));
  // Only 20 pixels, enough to make the grid move and rest again. The film looked for is two
  // further down than the one that was missing, which leaves room for the rows to move up.
  await fingers.swipe([180, 400], [180, 380]);
  await expect.poll(() => place(titleOf(1052))).toBeDefined();
});

test("a turned phone shows the grid in its new width; another size keeps it whole", async () => {
  await open({ report: "gridGroups" });
  const fit = `(() => {
    const { left, right, bottom } = widget.domNode.getBoundingClientRect();
    const table = widget.zones._BR.tableNode.getBoundingClientRect();
    return [left, right === innerWidth, bottom === innerHeight, table.width === innerWidth];
  })()`;
  expect(await phone.web.evaluate(fit)).toEqual([0, true, true, true]);
  await phone.evaluate((phone) => phone.change({ orientation: "landscape" }));
  // Being ready isn't enough, as the grid from before the turn may still answer to that. Its width
  // must also be the new one.
  await phone.web.waitForFunction(`${isReady} && widget.width === innerWidth + "px"`);
  expect(await phone.web.evaluate(fit)).toEqual([0, true, true, true]);

  await phone.web.evaluate("widget.set('width', '400px')");
  await phone.web.waitForFunction(isReady);
  const sizes = "[widget.domNode.offsetWidth, widget.domNode.offsetHeight, widget.zones._BR.tableNode.offsetWidth]";
  // The table has to follow the width set on the widget, 400, and no longer that of the page.
  expect(await phone.web.evaluate(sizes)).toEqual([400, 360, 400]);
  await tap("Bolivia");
  // Exactly one call, so a tap is still heard after the change of size, and isn't answered twice.
  await expect.poll(() => phone.calls("applyDocSelection")).toHaveLength(1);

  // People stay at the row that they read, and see the columns that they chose.
  await tap("Life expectancy");
  // Set directly, because a swipe wouldn't end at exactly 500, the number expected after the turn.
  await phone.web.evaluate("for (const scroller of widget._scroller.y) scroller.scrollTo(0, 500)");
  await phone.evaluate((phone) => phone.change({ orientation: "portrait" }));
  await phone.web.waitForFunction(`${isReady} && widget.width === innerWidth + "px"`);
  await expect.poll(() => phone.web.evaluate("widget.tPos.y")).toBe(500);
  expect(await place("Children per woman")).toBeDefined();
});

// With SPEED=1 only: other work on the machine would fail it.
test.runIf(process.env["SPEED"])("a phone six times slower flings through a long grid smoothly", async () => {
  await open({ report: "gridLong" });
  const { smooth } = await measureFrames(phone.page, async () => {
    // Among the rows that came first: the simulator's server works in the page's time.
    for (const end of [160, 160, 160, 560, 560, 560, 160, 160]) {
      await fingers.swipe([180, 720 - end], [180, end], 4);
      await phone.page.waitForTimeout(700);
    }
  });
  expect(smooth).toBeGreaterThan(0.95);
});
