import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "../page";
import { form } from "./form";

/** What was submitted: the form's attributes and fields. */
let sent: { attributes: Record<string, string>; fields: [string, any][] }[];

beforeEach(() => {
  sent = [];
  page.zorvConfig = { taskURL: "taskProc" };
  page.zorvApp = { name: "zorvWeb" };
  vi.spyOn(HTMLFormElement.prototype, "submit").mockImplementation(function (this: HTMLFormElement) {
    expect(this.isConnected).toBe(true);
    const attributes = Object.fromEntries(Array.from(this.attributes, ({ name, value }) => [name, value]));
    sent.push({ attributes, fields: [...new FormData(this)].filter(([name]) => name !== "xts") });
  });
});
afterEach(() => {
  expect(document.forms.length).toBe(0);
});

test("parameters become fields, a list one for each item", () => {
  Object.assign(page.zorvApp, {
    validateRandNum: "t0k",
    servletState: "s1",
    addJSessionIdToURL: true,
    httpSessionId: "j",
  });
  form.send({ action: "save", ids: ["1", "2"], none: null }, "save.jsp", null, "_blank", null, false);
  expect(sent).toEqual([
    {
      attributes: { method: "POST", target: "_blank", action: "save.jsp;jsessionid=j" },
      fields: [
        ["action", "save"],
        ["ids", "1"],
        ["ids", "2"],
        ["validateRandNum", "t0k"],
        ["zorvWeb", "s1"],
      ],
    },
  ]);
  page.zorvApp = { name: "zorvWeb" };
  page.zorvConfig.addTimeStampToPreventCaching = true;
  form.send();
  form.send(null, "main.aspx");
  expect(sent[1]!.attributes.action).toMatch(/^zorvWeb;uxts\d+$/);
  expect(sent[2]!.attributes.action).toBe("main.aspx");
});

test("a link of the application is posted with its query as fields", () => {
  form.sendLink("taskProc?a=1+2&b=&c=100%&d=%C3%A9=", "_self");
  expect(sent).toEqual([
    {
      attributes: { name: "dynamic_form", method: "POST", target: "_self", action: "taskProc" },
      fields: [
        ["a", "1 2"],
        ["b", ""],
        ["c", "100%"],
        ["d", "é="],
      ],
    },
  ]);
});

test("other links open, scripts don't", () => {
  const open = vi.fn();
  const alert = vi.fn();
  vi.stubGlobal("open", open);
  vi.stubGlobal("alert", alert);
  form.sendLink("http://else.where/", "_blank");
  form.sendLink(" java\nscript:window.isBroken=1", "_blank");
  form.sendLink("javascript:window.isBroken=1");
  expect(open.mock.calls).toEqual([["http://else.where/", "_blank"]]);
  expect([alert.mock.calls.length, "isBroken" in window, sent.length]).toEqual([2, false, 0]);
});

test("a submission that fails is told", () => {
  const alert = vi.fn();
  vi.stubGlobal("alert", alert);
  vi.stubGlobal("open", () => null);
  const fail = (error: unknown) =>
    vi.spyOn(HTMLFormElement.prototype, "submit").mockImplementation(() => {
      throw error;
    });
  fail({ result: 2147500037 });
  form.send(null, "a", null, "_blank");
  fail(new Error("no"));
  form.send(null, "a", null, "_blank");
  expect(alert.mock.calls.flat()).toEqual([
    "*This action requires popups to be allowed in the browser.*",
    'Error: "Form submission failed for an unknown reason."',
  ]);
});
