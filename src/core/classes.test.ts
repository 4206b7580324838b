import { expect, test } from "vitest";
import { type Class, configure, declare, defineMixin, mix, mixInto, mixin, type Props, scriptClass } from "./classes";
import { ref } from "./registry";

@scriptClass("test.Base")
class Base {
  static made = 0;
  audibles: Record<string, boolean> = { "*": true };
  constructor(_props?: Props) {}
  init(props?: Props) {
    Object.assign(this, props);
  }
}

const _HasText = defineMixin(
  "test._HasText",
  <S extends Class<Base>>(Super: S) =>
    class extends Super {
      text = "none";
      seen = "";
      override init(props?: Props) {
        super.init(props);
        this.seen = this.text;
      }
    },
);

const _HasClicks = defineMixin(
  "test._HasClicks",
  <S extends Class<Base & { text: string }>>(Super: S) =>
    class extends Super {
      clicks = 0;
      click(times: number) {
        this.clicks += times;
        return this.clicks;
      }
    },
);

@scriptClass("test.Button")
class Button extends mix(Base, _HasText, _HasClicks) {
  override text = "button";
  onclick?(): boolean | void;
  override click(times: number) {
    return super.click(times * 2);
  }
}

test("fields are defaults on the template, properties win, a deleted member shows its default", () => {
  const made = new Button({ text: "hi", onclick: () => false });
  expect(Object.keys(made).sort()).toEqual(["onclick", "seen", "text"]);
  expect(made.seen).toBe("hi");
  expect(made.audibles).toBe(new Button().audibles);
  expect(made).toBeInstanceOf(Base);
  delete (made as Partial<Button>).text;
  expect(made.text).toBe("button");
});

test("member maps and written mixins chain through each other", () => {
  const ran: string[] = [];
  const first = {
    init(this: any, props: Props) {
      ran.push("first");
      this._super(props);
    },
  };
  const second = defineMixin(
    "test._Second",
    <S extends Class<Base>>(Super: S) =>
      class extends Super {
        override init(props?: Props) {
          ran.push("second");
          super.init(props);
        }
      },
  );
  const Made = declare(Button, [first, second], {
    init(this: any, props: Props) {
      ran.push("members");
      this._super(props);
    },
  });
  const made = new Made({ text: "x" });
  expect(ran).toEqual(["members", "second", "first"]);
  expect([made.seen, made._super]).toEqual(["x", undefined]);
});

test("a class file's handler may call _super, although the class does its own work elsewhere", () => {
  const ran: string[] = [];
  const Popup = declare(Base, null, { _onOpen: () => ran.push("own") });
  const Made = declare(Popup, null, {
    onOpen(this: any) {
      this._super();
      ran.push("handler");
    },
  });
  new Made().onOpen();
  expect(ran).toEqual(["handler"]);
});

test("a mixin reaches live instances and the members that were there", () => {
  const live = new Button();
  mixInto(
    Button.prototype,
    defineMixin(
      "test._Loud",
      <S extends Class<{ click(times: number): number }>>(Super: S) =>
        class extends Super {
          override click(times: number) {
            return super.click(times) * 100;
          }
        },
    ),
  );
  expect(live.click(1)).toBe(200);
});

test("a mixin's members are copied by name, with those of the mixins that it builds on", () => {
  const _Doubles = defineMixin(
    "test._Doubles",
    <S extends Class<{ click?(times: number): number }>>(Super: S) =>
      class extends Super {
        factor = 2;
        override click(times: number) {
          return (super.click?.(times) ?? times) * this.factor;
        }
      },
  );
  defineMixin("test._Counts", (Super: Class<any>) => {
    return class extends _Doubles(Super) {
      count = 7;
    };
  });
  const copy = mixin(ref("test._Counts"), { click: (times: number) => times + 1 });
  expect([copy.count, copy.factor, copy.click(1)]).toEqual([7, 2, 4]);
  expect(mixin(_Doubles).click(3)).toBe(6);
});

test("a configuration adds the class's name, and the compiler checks its members", () => {
  const config = configure(
    Button,
    {
      text: "OK",
      onclick() {
        this.click(1);
      },
      ontextChange({ value }) {
        this.text = value.trim();
      },
    },
    { hint: 3 },
  );
  expect(config).toMatchObject({ scriptClass: "test.Button", text: "OK", hint: 3 });
  // @ts-expect-error A misspelt member shows nothing, so it must not compile.
  configure(Button, { txt: "OK" });
  // @ts-expect-error
  configure(Button, { text: 5 });
});
