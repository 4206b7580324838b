import { configure, type Props } from "../../core/classes";
import { Pulldown } from "../../ui/pulldowns/Pulldown";

/** The data of the nearest editor around the widget that has the member; `mayBeEmpty` also counts one without a value. */
export function findData(widget: any, member: string, mayBeEmpty?: boolean): any {
  for (let at = widget.parent; at; at = at.parent) {
    const { data } = at;
    if (data && (mayBeEmpty ? member in data : data[member] != null && data[member] !== "")) return data;
  }
  return undefined;
}

/** A pulldown that writes each choice into the data of the editor around it. */
export function newValuePulldown(
  items: readonly { n?: string }[],
  selectedIndex: number,
  member: string,
  cssClass: string,
  read: (item: any) => unknown = ({ v }) => v,
): Props {
  return configure(Pulldown, {
    cssClass,
    items: [...items],
    selectedIndex,
    isHostedWithin: false,
    // Names of objects are no markup.
    allowHTML: false,
    onitemSelected(item) {
      findData(this, member)?.set(member, read(item));
    },
  });
}
