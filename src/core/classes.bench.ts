import { bench, describe } from "vitest";
import { type Class, defineMixin, mix, scriptClass } from "./classes";
import { Base, Obj } from "./Obj";

const properties = { text: "label", width: 10, height: 20, visible: true };

const _Sized = defineMixin(
  "bench._Sized",
  <S extends Class<Base>>(Super: S) =>
    class extends Super {
      width = 0;
      height = 0;
    },
);

@scriptClass("bench.Second")
class Second extends mix(Base, _Sized) {}
@scriptClass("bench.Third")
class Third extends Second {}
@scriptClass("bench.Fourth")
class Fourth extends Third {}
@scriptClass("bench.Fifth")
class Fifth extends Fourth {
  text = "";
  visible = false;
}

class Plain {
  [member: string]: any;
  constructor(props: object) {
    for (const name in props) this[name] = (props as any)[name];
  }
}

describe("constructing from four properties", () => {
  bench("a plain class that copies them", () => {
    for (let n = 0; n < 1000; n++) new Plain(properties);
  });
  bench("a class five levels deep", () => {
    for (let n = 0; n < 1000; n++) new Fifth(properties);
  });
});

describe("property events", () => {
  const source = new Obj({ value: 0 });
  let heard = 0;
  source.attachEventListener("valueChange", undefined, () => heard++);
  let value = 0;
  bench("1000 changes told to one subscriber", () => {
    for (let n = 0; n < 1000; n++) source.set("value", ++value);
  });
});
