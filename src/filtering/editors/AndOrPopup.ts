/** Asks how a node is joined to the one before it. */
import { configure, type Props, scriptClass } from "../../core/classes";
import { expr } from "../../core/locale/expr";
import { FN } from "../../core/locale/exprCodes";
import { Editor } from "../../ui/dialogs/Editor";
import { WebList } from "../../ui/lists/WebList";
import { isGroup } from "../filters/ExprNode";

/** Added to the connector when the node is negated. */
const NEGATED = FN.NOT;

@scriptClass("zorvquib.fe.AndOrPopup")
export class AndOrPopup extends Editor {
  override cssClass = "zorvquib-FE-andOrPopup";
  override modal = false;
  override autoClose = true;
  override showTitle = false;
  /** The node in the tree. */
  condition?: any;
  list!: WebList;

  override init(props?: Props): void {
    const choice = (connector: number): Props[] => [
      { did: connector, n: expr.BRANCH_FNS[connector] },
      { did: connector + NEGATED, n: expr.BRANCH_FNS[`${connector}_${NEGATED}`] },
    ];
    const [and, andNot] = choice(FN.AND);
    const [or, orNot] = choice(FN.OR);
    const list = configure(WebList, {
      alias: "list",
      itemIdField: "did",
      items: [and, or, andNot, orNot],
      // The same choice once more also closes.
      selectionPolicy: "reselect",
      onchange: (added) => {
        if (added?.length) this.choose(this.list.selectedItem.did);
      },
    });
    super.init({ ...props, children: [list] });
  }

  _onOpen(): void {
    const { data, parent } = this.condition;
    const did = isGroup(parent.data) ? parent.data.fn + (data.not ? NEGATED : 0) : undefined;
    const index = this.list.items.findIndex((item) => item.did === did);
    this.list.select(index < 0 ? [] : index, true);
    this.list.refresh();
  }

  private choose(did: number): void {
    const { condition: node } = this;
    this.close();
    const isNegated = did > NEGATED || null;
    if (isGroup(node.parent.data)) {
      node.parent.edit(node, isNegated ? did - NEGATED : did, isNegated);
      return;
    }
    node.data.not = isNegated;
    node.repaint();
  }
}
