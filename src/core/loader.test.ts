import { beforeEach, describe, expect, it, vi } from "vitest";
import {
  addCSRFTokenToTaskParams,
  addCSRFTokenToURL,
  isUrlExternal,
  loader,
  loadFileSync,
  requestTaskSync,
  requiresBundle,
  requiresCls,
  requiresClsP,
} from "./loader";
import { loaded, zorvquib } from "./root";

interface Answer {
  status?: number;
  text: string;
}
/** Address → what the server answers; anything else is not found. */
let files: Record<string, string | Answer>;
let sent: { method: string; address: string; body: unknown; headers: Record<string, string> }[];
const fetched = () => sent.map(({ address }) => address);

class FakeRequest {
  status = 0;
  responseText = "";
  private call = { method: "", address: "", body: undefined as unknown, headers: {} as Record<string, string> };
  open(method: string, address: string, isAsync: boolean) {
    if (isAsync) throw new Error("must block");
    Object.assign(this.call, { method, address });
  }
  setRequestHeader(name: string, value: string) {
    this.call.headers[name] = value;
  }
  send(body: unknown) {
    sent.push({ ...this.call, body });
    const found = files[this.call.address.split("?")[0]!] ?? {
      status: 404,
      text: "throw new Error('an error page ran')",
    };
    const { status = 200, text } = typeof found === "string" ? { text: found } : found;
    Object.assign(this, { status, responseText: text });
  }
}

beforeEach(() => {
  files = {};
  sent = [];
  vi.stubGlobal("XMLHttpRequest", FakeRequest);
  vi.stubGlobal("zorvApp", { jsRoot: "js/", jsQuibRoot: "js/quib/", name: "zorvWeb" });
  vi.stubGlobal("zorvConfig", { taskURL: "taskProc" });
  vi.spyOn(zorvquib, "alert").mockImplementation(() => {});
});
const alerts = () => vi.mocked(zorvquib.alert).mock.calls.map(([text]: any[]) => text);

describe("requiresCls", () => {
  it("fetches nothing for what is there, and marks it", () => {
    zorvquib.fe.Here = class {};
    expect(requiresCls("zorvquib.fe.Here", "zorvquib.loader", "", "Map")).toBe(true);
    expect([sent, loaded["zorvquib.fe.Here"], loader.isLoaded("zorvquib.fe.Gone")]).toEqual([[], true, false]);
  });

  it("fetches and runs a missing class with the classes that it needs, also when they need each other", () => {
    files["js/quib/fe/A.js"] = "zorvquib.requiresCls('zorvquib.fe.B'); zorvquib.fe.A = class extends zorvquib.fe.B {}";
    files["js/quib/fe/B.js"] = "zorvquib.requiresCls('zorvquib.fe.A', 'zorvquib.fe.C'); zorvquib.fe.B = class {}";
    files["js/quib/fe/C.js"] = "zorvquib.fe.C = class {}";
    requiresClsP("zorvquib.fe", "A", "C");
    expect(fetched()).toEqual(["js/quib/fe/A.js", "js/quib/fe/B.js", "js/quib/fe/C.js"]);
    expect([new zorvquib.fe.A() instanceof zorvquib.fe.B, alerts()]).toEqual([true, []]);
  });

  it("stops at the first failure, tells it once, and fetches the rest when asked again", () => {
    files["js/quib/fe/Later.js"] = "zorvquib.fe.Later = class {}";
    requiresCls("zorvquib.fe.Lost", "zorvquib.fe.Later");
    requiresCls("zorvquib.fe.Lost");
    expect(fetched()).toEqual(["js/quib/fe/Lost.js"]);
    expect(alerts()).toEqual([expect.stringMatching(/not found.*\nzorvquib\.fe\.Lost$/)]);
    requiresCls("zorvquib.fe.Later");
    expect(loaded["zorvquib.fe.Later"]).toBe(true);
  });

  it("tells what failed in a class file", () => {
    files["js/quib/fe/Bad.js"] = "throw new Error('no luck')";
    expect(loader.load("zorvquib.fe.Bad")).toBe(false);
    expect(alerts()[0]).toMatch(/\n\nFile: js\/quib\/fe\/Bad\.js\n\nError: no luck$/);
  });

  it("makes no address of a text that is no name", () => {
    requiresCls("%2e%2e/%2e%2e/uploads/x", "<img src=x>", "a b");
    expect([sent, alerts()]).toEqual([[], []]);
  });
});

it.each([
  ["zorvquib.android.ui.Button", "js/quib/android/ui/Button.js"],
  ["other.kit.Thing", "js/other/kit/Thing.js"],
  ["zorvquib.plugins.clock.ui.Face", "../plugins/clock/js/js/quib/ui/Face.js"],
])("the class file of %s is %s", (name, file) => expect(loader.fqcnToFile(name)).toBe(file));

it("takes an error page for a missing file, and a file of the device for a found one", () => {
  files["a.js"] = { status: 500, text: "x" };
  files["b.js"] = { status: 0, text: "window.bundleRan = true" };
  files["js/bundles/b.js"] = files["b.js"];
  vi.stubGlobal("zorvConfig", { webVersion: "11.2" });
  expect([loadFileSync("a.js"), typeof loadFileSync("b.js")]).toEqual([undefined, "string"]);
  expect(fetched()).toContain("b.js?v=11.2");
  expect([requiresBundle("none.js"), requiresBundle("b.js"), (window as any).bundleRan]).toEqual([false, true, true]);
});

describe("task requests", () => {
  it("sends the parameters in the body or in the address", () => {
    files.taskProc = { status: 500, text: "answer" };
    Object.assign((globalThis as any).zorvApp, { validateRandNum: "t0", persistTaskParams: { xts: 1, kept: "&" } });
    const params = { taskId: "getDescriptors", keys: "1,2" };
    expect(requestTaskSync("post", "taskProc", params)).toBe("answer");
    requestTaskSync("get", "taskProc", { taskContentType: "xml" });
    const [post, get] = sent;
    const common = "taskEnv=xhr&xts=1&validateRandNum=t0&kept=%26";
    expect(post).toMatchObject({
      method: "POST",
      address: "taskProc",
      body: `taskId=getDescriptors&keys=1%2C2&taskContentType=json&${common}`,
      headers: { "Content-type": "application/x-www-form-urlencoded", "X-Requested-With": "XMLHttpRequest" },
    });
    expect(get).toMatchObject({ method: "GET", address: `taskProc?taskContentType=xml&${common}`, body: null });
    expect(params).toEqual({ taskId: "getDescriptors", keys: "1,2" });
  });

  it("answers nothing after a failure", () => {
    vi.spyOn(console, "error").mockImplementation(() => {});
    vi.spyOn(FakeRequest.prototype, "send").mockImplementation(() => {
      throw new Error("offline");
    });
    expect(requestTaskSync("POST", "taskProc")).toBeUndefined();
    expect(console.error).toHaveBeenCalled();
  });
});

it("gives the request token to the application's own addresses only", () => {
  const here = location.href.split("?")[0]!;
  for (const own of ["?a=1", "zorvWeb/x", "./zorvWeb", "taskProc", "./taskProc?x", here]) {
    expect(isUrlExternal(own), own).toBe(false);
  }
  expect(addCSRFTokenToURL("taskProc")).toBe("taskProc");
  (globalThis as any).zorvConfig.validateRandNum = "t1";
  for (const [given, result] of [
    ["taskProc", "taskProc?validateRandNum=t1"],
    ["taskProc?a=1", "taskProc?a=1&validateRandNum=t1"],
    ["taskProc?validateRandNum=old", "taskProc?validateRandNum=old"],
    ["https://elsewhere.example/taskProc", "https://elsewhere.example/taskProc"],
    [undefined, ""],
  ]) {
    expect(addCSRFTokenToURL(given)).toBe(result);
  }
  expect([addCSRFTokenToTaskParams({}), addCSRFTokenToTaskParams(null)]).toEqual([{ validateRandNum: "t1" }, null]);
});
