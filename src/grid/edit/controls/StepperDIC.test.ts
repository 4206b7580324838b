import "../../../../css/android/all.css";
import { expect, test } from "vitest";
import { middleOf } from "../../../widgets/show.fixture";
import { CELL, FIELD } from "./DICFactory";
import { StepperDIC } from "./StepperDIC";

const WIDTH = 110;
const style = `width:${WIDTH}px;font:16px sans-serif`;

test.for([
  ["cell", CELL, `<table class="zorvquib-XtabZone"><tr><td style="box-sizing:content-box;${style}"></td></tr></table>`],
  ["field", FIELD, `<div class="editable-field" style="position:absolute;${style}"></div>`],
] as const)(
  "a count in a narrow %s is whole, or people see that it isn't, and plus has its place",
  ([, openerType, markup]) => {
    document.body.innerHTML = markup;
    const openerNode = document.querySelector<HTMLElement>("[style]")!;
    const dic = { t: 12, min: 0, max: 1e12 };
    const newControl = (value: number) => {
      const made = new StepperDIC({ dic, value, openerNode, openerType, showByDefault: true });
      made.render();
      return made;
    };
    const control = newControl(9999);
    const input = control.inputNode!;
    const isWhole = ({ scrollWidth, clientWidth } = input) => scrollWidth <= clientWidth;
    expect(isWhole()).toBe(true);
    control.stepBy(1);
    expect([input.value, isWhole()]).toEqual(["10000", true]);
    control.set("value", 123456789);
    expect([isWhole(), getComputedStyle(input).textOverflow]).toEqual([false, "ellipsis"]);
    expect(Number.parseFloat(getComputedStyle(input).fontSize)).toBe(12);
    expect(middleOf(control.hBox.plus.domNode!)[0]).toBeLessThan(openerNode.getBoundingClientRect().right);
    openerNode.style.width = `${2 * WIDTH}px`;
    expect(isWhole(newControl(123456789).inputNode)).toBe(true);
  },
);

test("whoever counts on keeps the decimals, whichever their separator is", () => {
  for (const value of ["10.5", "10,5"]) {
    const control = new StepperDIC({ dic: { t: 12 }, value });
    control.stepBy(1);
    control.commit();
    expect(control.value).toBe(11.5);
  }
});
