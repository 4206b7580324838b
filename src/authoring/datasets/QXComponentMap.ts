import { type Props, scriptClass } from "../../core/classes";
import { Obj } from "../../core/Obj";

/** The components of one layout that is being authored, by their kind. */
@scriptClass("zorvquib.qx.models.QXComponentMap")
export class QXComponentMap extends Obj {
  static TYPES = {
    FILTER_STACK: 1,
    FILTER_PANEL: 2,
    PAGEBY_STACK: 3,
    PAGEBY_PANEL: 4,
    VIZ_CONTENT: 5,
    MAIN_CONTENT: 6,
  } as const;

  declare comps: Record<number, any>;
  /** Keys of the panels that belong to them. */
  declare relativePanels: Record<string, true>;

  override init(props?: Props): void {
    super.init(props);
    this.comps = {};
    this.relativePanels = Object.create(null);
  }

  addRelativePanel(key: string): void {
    this.relativePanels[key] = true;
  }

  isRelativePanel(key: string): boolean {
    return key in this.relativePanels;
  }

  isComponent(type: number, key: string): boolean {
    return this.getComponentKey(type) === key;
  }

  getComponent(type: number): any {
    return this.comps[type];
  }

  getComponentKey(type: number): string {
    return this.comps[type]?.k ?? "";
  }

  /** Tells before and after that it makes one. */
  createComponent<C>(type: number, Component: new (config?: Props) => C, config?: Props): C {
    this.raiseEvent({ name: "qxCompBuilt", type });
    const widget = new Component(config);
    this.comps[type] = widget;
    this.raiseEvent({ name: "qxCompBuilt", type, widget });
    return widget;
  }
}
