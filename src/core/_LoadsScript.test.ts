import { afterEach, describe, expect, it, vi } from "vitest";
import { _LoadsScript } from "./_LoadsScript";
import { defineMixin, mix, type Props, scriptClass } from "./classes";
import { Obj } from "./Obj";
import { zorvquib } from "./root";

@scriptClass("zorvquib.fe.Loads")
class Loads extends mix(Obj, _LoadsScript) {
  greet = () => "hello";
}
@scriptClass("zorvquib.fe.LoadsA")
class LoadsA extends Loads {}
@scriptClass("zorvquib.fe.LoadsB")
class LoadsB extends Loads {}
const make = (Made: any = Loads, props?: Props): any => new Made(props);

describe("run-time mixins", () => {
  it("reach the instances of the class, but not those of a sibling", () => {
    const onmixin = vi.fn();
    zorvquib.fe._Counts = { count: () => 1, __onmixin__: onmixin };
    const [a, laterA, b] = [make(LoadsA), make(LoadsA), make(LoadsB)];
    const done = vi.fn();
    a.requiresCls("zorvquib.fe._Counts", done);
    laterA.requiresCls(["zorvquib.fe._Counts"], done);
    expect([laterA.count(), b.count, onmixin.mock.contexts, done.mock.contexts]).toEqual([
      1,
      undefined,
      [a],
      [a, laterA],
    ]);
    b.requiresCls("zorvquib.fe._Counts");
    expect(b.count()).toBe(1);

    const parent = make();
    defineMixin(
      "zorvquib.fe._Inherited",
      (Super: any) =>
        class extends Super {
          inherited = true;
        },
    );
    parent.requiresCls("zorvquib.fe._Inherited");
    a.inherited = "own";
    a.requiresCls("zorvquib.fe._Inherited");
    expect([b.inherited, Object.hasOwn(LoadsA.prototype, "inherited")]).toEqual([true, false]);
  });

  it("bring a method when it is needed", () => {
    zorvquib.fe._Draws = { draw() {} };
    const one = make(LoadsA, { methods: { draw: "zorvquib.fe._Draws", other: "zorvquib.fe._Draws" }, size: 3 });
    expect(["greet", "draw", "other", "size", "none", null].map((name) => one.requiresMethod(name))).toEqual([
      true,
      true,
      false,
      false,
      false,
      false,
    ]);
  });
});

it("makes and starts a contributor that is only named, and starts an object only when forced", () => {
  const startup = vi.fn();
  zorvquib.fe.Contributor = class {
    startup = startup;
  };
  const one = make(Loads, { named: "zorvquib.fe.Contributor", given: { startup } });
  const made = one.requiresContrib("named");
  expect([one.requiresContrib("named"), made.parent, startup.mock.calls.length]).toEqual([made, one, 1]);
  one.requiresContrib("given");
  expect(startup).toHaveBeenCalledTimes(1);
  one.requiresContrib("given", true);
  expect([startup.mock.calls.length, one.given.parent, one.requiresContrib("none")]).toEqual([2, one, undefined]);
});

describe("outside scripts", () => {
  const log: string[] = ((globalThis as any).scriptLog = []);
  const script = (name: string, more = "") => `data:text/javascript,scriptLog.push("${name}");${more}`;
  const load = (scripts: any, context = {}) =>
    new Promise((resolve) => {
      make().requiresExternalScripts(
        scripts,
        function (this: any) {
          log.push("done");
          resolve(this);
        },
        context,
      );
    });
  afterEach(() => {
    log.length = 0;
  });

  it("load in order, again unless told otherwise, and call back once", async () => {
    const [a, b] = [{ url: script("a") }, { url: script("b"), forceReload: false }];
    const context = {};
    expect(await load([a, b], context)).toBe(context);
    await load([b, a, b]);
    expect(log).toEqual(["a", "b", "done", "a", "done"]);
  });

  it("wait for the one that reports through the page callback", async () => {
    const reports = (name: string) => ({
      url: script(name, "setTimeout(LoadScriptsExternalJSCallback, 50)//"),
      callbackParamName: "cb",
    });
    await Promise.all([load([reports("first"), { url: script("plain") }]), load([reports("second")])]);
    expect(log).toEqual(["first", "plain", "done", "second", "done"]);
  });

  it("tell a failure, stop there, and free the page callback", async () => {
    const context: any = {};
    const done = vi.fn();
    const params = await new Promise((callback) => {
      const failing = { url: "http://127.0.0.1:1/x?a", callbackParamName: "cb", onError: { callback, params: 5 } };
      make().requiresExternalScripts([failing, { url: script("never") }], done, context);
    });
    expect([params, context._script.src, done.mock.calls, log]).toEqual([
      5,
      "http://127.0.0.1:1/x?a&cb=LoadScriptsExternalJSCallback",
      [],
      [],
    ]);
    expect(_LoadsScript.ExternalJSCallbackIsBusy).toBe(false);
  });
});
