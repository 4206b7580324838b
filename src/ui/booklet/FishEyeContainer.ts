import { configure, type Props, scriptClass } from "../../core/classes";
import { Button } from "../../widgets/Button";
import { HBox } from "../../widgets/boxes";
import { type Direction, FishEye } from "./FishEye";

/** A button moves the strip its way, as long as there are dots beyond the other end. */
function newButton(direction: Direction, isEnabled: string, props?: Props): Props {
  const scroll = function (this: Button) {
    const { fishEyeList } = this.parent as FishEyeContainer;
    fishEyeList.scroll(direction, fishEyeList.step);
  };
  const bindings = { enabled: `this.parent.${isEnabled}` };
  return Button.newIconButton("", `zorvquib-icon ${direction}`, scroll, bindings, {
    direction,
    enabled: false,
    ...props,
  });
}

/** A strip of dots between two buttons that scroll it. */
@scriptClass("zorvquib.FishEyeContainer")
export class FishEyeContainer extends HBox {
  override cssClass = "zorvquib-FishEyeContainer";
  /** The selected dot. */
  selectedIndex = -1;
  /** Whether there are dots beyond the right end of the view, and beyond the left one. */
  scrollable = false;
  rightScrollable = false;
  declare fishEyeList: FishEye;
  override children: any[] | undefined = [
    newButton("left", "scrollable"),
    configure(FishEye, { alias: "fishEyeList", srcId: "obList", makeObservable: true }),
    newButton("right", "rightScrollable", { alias: "feScrollRight" }),
  ];

  setItems(items: any[]): void {
    this.fishEyeList.set("items", items);
  }

  setSelectedIndex(index: number): void {
    this.fishEyeList.set("selectedIndex", index);
  }
}
