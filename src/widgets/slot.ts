/**
 * Finds an element of a widget by its place in the markup: `slot(1, 0)` is the first child of the second one, -1 stands for
 * the last child, and `slot()` is the widget's own element.
 */
export const slot = (...path: number[]) =>
  function (this: any): any {
    let node: Element = this.domNode;
    for (const at of path) {
      node = (at === 0 ? node.firstElementChild : at === -1 ? node.lastElementChild : node.children[at])!;
    }
    return node;
  };
