/**
 * Finds an element of a widget in its markup: `slot(1, 0)` is the first child of the second one, -1 stands for the last child,
 * and `slot()` is the widget's own element; `slot(".title")` is the first one that the selector means.
 */
export const slot = (...place: number[] | [selector: string]) =>
  function (this: any): any {
    let node: Element = this.domNode;
    for (const at of place) {
      if (typeof at === "string") return node.querySelector(at);
      node = (at === 0 ? node.firstElementChild : at === -1 ? node.lastElementChild : node.children[at])!;
    }
    return node;
  };
