/** Test support: a document with one panel stack, built and shown. */
import { type Class, type Props, scriptClass } from "../../core/classes";
import { page } from "../../host/page";
import { DocModel } from "../../models/DocModel";
import { EnumRWUnitType } from "../../models/document";
import { Update } from "../../models/service/Update";
import { Container } from "../../widgets/Container";
import { _Formattable } from "../../widgets/mixins/_Formattable";

const { PANELSTACK, PANEL, TEXTFIELD } = EnumRWUnitType;

/** Stands for any unit. */
@scriptClass("test.PanelUnit")
export class PanelUnit extends _Formattable(Container) {
  k = "";
  node?: any;
  override markupString = `<div id="{@id}" class="unit" style="{@cssText}"></div>`;
  override markupMethods = { onvisibleChange: Container.visibleMarkupMethod };
}

/** Holds every request until the test answers it. */
export class FakeService {
  sent: Update[] = [];
  newUpdateWithoutCmd = () => new Update({ ds: this as any });
  addSuppressData(): void {}
  submitUpdates(actions: any, callback: any, extras: any): void {
    this.sent.push({ actions, callback, extras } as Update);
  }
  requestPanelChangeDeferred(
    update: Update,
    key: string,
    _nodes: unknown,
    _trees: unknown,
    _show: unknown,
    callback: any,
  ) {
    update.add({ act: "setCurrentPanel", unitKey: key }, callback);
  }
  /** The server accepts the oldest request, or refuses it. */
  answer(answer: object | null = {}): void {
    const { callback } = this.sent.shift()!;
    if (answer) callback.success?.(answer);
    else callback.failure?.({});
    callback.complete?.();
  }
}

export interface Shown<S> {
  stack: S;
  service: FakeService;
  model: any;
  node: any;
}

/** `units` names the units of each panel by panel key. */
export function showStack<S>(
  Stack: Class<S>,
  Panel: Class,
  units: Record<string, string[]>,
  defn: Props = {},
  wrap: (stack: any, node: any) => any = (stack) => stack,
): Shown<S> {
  page.zorvApp ??= { isTouchApp: () => false } as any;
  const keys = Object.keys(units);
  const definitions = Object.fromEntries([
    ["stack", { t: PANELSTACK, fmts: { width: "200px", height: "100px" }, ...defn }],
    ...keys.map((k) => [k, { t: PANEL, l: true, ttl: `Title ${k}`, fmts: {} }]),
    ...Object.values(units)
      .flat()
      .map((k) => [k, { t: TEXTFIELD, fmts: {} }]),
  ]);
  const panels = keys.map((k) => ({ k, wid: 1, objects: units[k]!.map((unit) => ({ k: unit, wid: 1 })) }));
  const objects = [{ k: "stack", wid: 1, selKey: keys[0], panels }];
  const model: any = new DocModel({
    currlaykey: "L",
    defn: { layouts: [{ k: "L", loaded: true, units: definitions }] },
    data: { layouts: [{ k: "L", loaded: true, objects }] },
  });
  const service = new FakeService();
  model.getDataService = () => service;
  const builder = {
    build: (nodes: any[]) =>
      nodes.map((node) => {
        const Unit: any = node.defn.t === PANEL ? Panel : PanelUnit;
        const unit = new Unit({ id: node.id, node, defn: node.defn, k: node.k, model, builder });
        unit.update(node);
        return unit;
      }),
  };
  const [layout] = model.getChildren();
  const [node] = model.getChildren(layout);
  const stack: any = new Stack({ id: node.id, node, defn: node.defn, k: node.k, model, builder } as any);
  stack.update(node);
  const shown = wrap(stack, node);
  shown.placeholder = document.body.appendChild(document.createElement("i"));
  shown.render();
  return { stack, service, model, node };
}
