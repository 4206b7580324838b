/** The elements as links with thin lines between them. */
import { mix, type Props, scriptClass } from "../../core/classes";
import { color } from "../../core/util/color";
import { type ItemProps, toAttribute } from "../../ui/lists/_IsList";
import { SimpleList } from "../../ui/lists/SimpleList";
import { css } from "../../widgets/css";
import { _SupportsHoriz } from "./_SupportsHoriz";

const LINE = `<div>{@en@n}<div class="line" style="background-color:{@line}"></div></div>`;
const MARKUP = SimpleList.prototype.getItemMarkup({}, 0).replace("{@en@n}", LINE);

@scriptClass("zorvquib.android.selectors.LinkBar")
export class LinkBar extends mix(SimpleList, _SupportsHoriz) {
  override minItemHeight = 29;
  /** The background of what is chosen. */
  selColor = "#60b1f6";

  override init(props?: Props): void {
    super.init(props);
    css.addWidgetCssClass(this, "selector-linkbar");
  }

  override preBuildRendering(): boolean | void {
    const { selColor } = this;
    const text = color.getContrastingColor(selColor, "#ffffff", "#000000");
    this.icnCssText = `--chosen:${selColor};--on-chosen:${text}`;
    return super.preBuildRendering();
  }

  override getItemMarkup(): string {
    return MARKUP;
  }

  override getItemProps(item: any, index: number): ItemProps {
    const props = super.getItemProps(item, index);
    props.line = toAttribute(this.docSelector?.getFormats?.()?.color || "#000");
    return props;
  }
}
