/**
 * What people have chosen in a document. Which goods a row stands for depends on it: each supplier may have the same
 * articles. So the data of a unit keep the number of the choices under which they came, and an edit that of its rows.
 */
import { string } from "../../core/util/string";
import type { GraphTouch, LayoutData } from "../document";
import { elementHelper, normalizeElementId, type SelectorElement, splitKeys, unionKeys } from "../elementIds";
import { ALL_ELEMENTS } from "../targets";
import type { ManipulationAction } from "./service";
import { groupsOf, nodeKeyOf } from "./tree";

const { ELEM_ALL_ID, ELEM_SEPARATOR } = elementHelper;

interface Choice {
  action: ManipulationAction;
  /** Says what was chosen: equal texts, equal rows. */
  text: string;
  /** Keys of the units that follow, or of what is around them: more of them when another layout has come. */
  targets(): ReadonlySet<string>;
  /** The same choice as people make it with the element for all, as long as this one leaves nothing of the list out. */
  findWhole?: (() => ManipulationAction | undefined) | undefined;
}

/** What was chosen of a unit that layouts are grouped by. */
interface Group {
  element: string;
  /** Layout → the element that it shows, and all that it has. */
  shown: Map<string, { element: string; all: ReadonlySet<string | undefined> }>;
}

/** What a selector had chosen before people did. */
interface FirstChoice {
  /** The elements, as they would be sent: with names, or without. */
  texts: readonly string[];
  /** Its own unit, or those that follow. */
  keys: string;
  /** Nobody had chosen anything. */
  isUnset: boolean;
  /** False where the elements are left out. */
  include?: boolean | undefined;
}

/** The targets of a selector in all layouts, by the key of its unit, joined. */
type FindTargets = (unitKey: string) => string | undefined;
/** All that people can choose in a selector, and the keys of its unit and of what is around that. */
export type FindList = (
  unitKey: string,
) => { elements: readonly SelectorElement[]; path: readonly string[] } | undefined;

const CHOOSE = "setSelectorElements";
/** Each one replaces what the selector had chosen before. */
const SELECTIONS = `${CHOOSE} setSelectorExpression setSelectorFromGM unsetSelector multiUnitSelection`;
type Kind = "selection" | "sign" | "point" | "step" | "group" | "order";
const KINDS: Record<string, Kind> = {
  ...Object.fromEntries(SELECTIONS.split(" ").map((act) => [act, "selection"])),
  setSelectorInclude: "sign",
  setSelectorShowAll: "sign",
  graphSelector: "point",
  changeDocGroupBy: "group",
  // Each one builds on those before it.
  updateTemplate: "step",
  gridDrillWithin: "step",
  undo: "step",
  redo: "step",
};

/** Who sorts a grid chooses nothing: it has the same rows in another order. */
const isSort = ({ act, actions }: ManipulationAction): boolean =>
  act === "updateTemplate" && !!actions?.every((one: ManipulationAction) => one.act === "sort");

const kindOf = (action: ManipulationAction): Kind | undefined => (isSort(action) ? "order" : KINDS[action.act]);

const controlOf = ({ ctlKey, keyContext }: ManipulationAction): string =>
  ctlKey || splitKeys(String(keyContext ?? "")).at(-1) || "";

/** What the answer should bring along is no part of the choice. */
function choiceOf(action: ManipulationAction): ManipulationAction {
  const { partialRetrieval, partialUpdate, usePartialUpdate, disablePU, ...choice } = action;
  return choice as ManipulationAction;
}

/** A filter that is taken back may still name its condition. */
const isUnset = ({ act, unset }: ManipulationAction): boolean => act === "unsetSelector" || !!unset;

/** The same choice may be made in several layouts, each with targets of its own, or by the server. */
function textOf(action: ManipulationAction): string {
  const control = controlOf(action);
  if (isUnset(action)) return `unset ${control}`;
  if (action.act === CHOOSE)
    return JSON.stringify([control, nameElements(action["elemList"]), action["include"] !== false]);
  return JSON.stringify({ ...choiceOf(action), keyContext: controlOf(action), tks: undefined });
}

export class Choices {
  /** Whether rows may be others, or stand elsewhere, after one of the changes. */
  static areIn(actions: readonly ManipulationAction[]): boolean {
    return actions.some(({ act, groupByIDs }) => act in KINDS || !!groupByIDs);
  }

  /** Whether one of the changes brings the rows of a grid in another order. */
  static sort(actions: readonly ManipulationAction[]): boolean {
    return actions.some(isSort);
  }

  /** Whether the changes choose anew in each selector in which the others have chosen, and these do nothing else. */
  static replace(others: readonly ManipulationAction[], actions: readonly ManipulationAction[]): boolean {
    const isSelection = ({ act }: ManipulationAction) => KINDS[act] === "selection";
    const controls = actions.filter(isSelection).map(controlOf);
    return others.every((action) => isSelection(action) && controls.includes(controlOf(action)));
  }

  /** What chose → its last choice. The last one made is the last one here. */
  private readonly made = new Map<string, Choice>();
  /** By control. */
  private readonly first = new Map<string, FirstChoice>();
  /** Id of a unit that layouts are grouped by → its group, whoever has chosen it. */
  private readonly grouped = new Map<string, Group>();
  /** Panel stack → the panel that people have gone to. No rows are others after that. */
  readonly panels = new Map<string, string>();
  /** Key of a grid → how often people have sorted it. */
  readonly sorts = new Map<string, number>();
  /** How often the server has chosen something that the page has no name for. */
  private unknown = 0;
  /** Key of a unit and its choices → the number of those under which its rows came. */
  private readonly kept = new Map<string, number>();

  constructor(
    /** Unit → the group at which people come here, or were in the version before. */
    readonly start: Readonly<Record<string, string>> = {},
    /** What was chosen for a unit → its number, which is the same in each version. */
    private readonly numbers = new Map([["", 0]]),
    /** Unit → the group with which the document began. */
    private readonly firstGroups = new Map<string, string>(),
    /** Layout → the selectors that were there when a choice was first named in it. Others come when people open their panel. */
    private readonly named = new Map<string, ReadonlySet<string>>(),
  ) {}

  /** For another version of the document: nothing is chosen in it, but people are still at their groups. */
  renew(): Choices {
    return new Choices(this.places, this.numbers, this.firstGroups, this.named);
  }

  /** What is chosen now for a unit, whatever people choose later. A step that changes nothing there is none of it. */
  copyFor(path: readonly string[]): Choices {
    const copy = this.renew();
    for (const [key, choice] of this.made) {
      const isMeant =
        KINDS[choice.action.act] === "selection" || [...choice.targets()].some((one) => path.includes(one));
      if (isMeant) copy.made.set(key, choice);
    }
    for (const [control, first] of this.first) copy.first.set(control, first);
    for (const [unit, { element, shown }] of this.grouped) copy.grouped.set(unit, { element, shown: new Map(shown) });
    copy.unknown = this.unknown;
    return copy;
  }

  /** Whether another run of the document can be led there: what a place in a graph, a drill or a turned filter means, this one knows alone. */
  get canBeRepeated(): boolean {
    return !this.unknown && [...this.made.values()].every(({ action }) => KINDS[action.act] === "selection");
  }

  /** The document has run again, without what nobody could repeat. */
  dropNameless(): void {
    for (const [key, { action }] of this.made) if (KINDS[action.act] !== "selection") this.made.delete(key);
    this.unknown = 0;
  }

  /** What leads a run of the document there that has heard these selections. */
  findWay(others: readonly ManipulationAction[]): ManipulationAction[] {
    const isSelection = ({ act }: ManipulationAction) => KINDS[act] === "selection";
    const made = Array.from(this.made.values(), ({ action }) => action).filter(isSelection);
    const controls = new Set(made.map(controlOf));
    const replaced = others.filter((action) => isSelection(action) && !controls.has(controlOf(action)));
    const groups = this.grouped.size ? [{ act: "changeDocGroupBy" }] : [];
    return this.findWayBack([...groups, ...replaced, ...made]) ?? [];
  }

  /** Whether a layout of another run, which has come with those choices, is as it was here. */
  agree(others: Choices, layout: LayoutData): boolean {
    for (const [control, { texts }] of others.first) {
      const held = this.elementsOf(control);
      if (held !== undefined && nameElements(held) !== nameElements(texts[0])) return false;
    }
    return Object.entries(groupsOf(layout)).every(([unit, element]) => {
      const held = this.grouped.get(unit)?.shown.get(layout.k)?.element;
      return held === undefined || held === element;
    });
  }

  knows(control: string): boolean {
    return this.first.has(control) || this.made.has(control);
  }

  /** A selector has come, with elements chosen. Who chooses these later is back at the first rows; without any, who chooses all. */
  begin(control: string, elements?: readonly SelectorElement[], keys = "", isUnset = false, include?: boolean): void {
    if (this.knows(control)) return;
    const named = elements?.length ? elements.map(({ v, n }) => `${v};${n}`) : [ELEM_ALL_ID];
    // Conditions have no elements.
    const texts = elements ? [elements.map(({ v }) => v), named].map(joinElements) : [];
    this.first.set(control, { keys, texts, isUnset, include });
  }

  /**
   * That layout has come after these changes. A group that they have chosen is the one of all layouts, with others that came
   * along, and so is one that has taken its place since the layout last showed it. But a layout that never had this group
   * shows another, which nobody has chosen.
   */
  takeGroups(layout: LayoutData, actions: readonly ManipulationAction[] = []): void {
    const isChosen = actions.some((action) => kindOf(action) && !isSort(action));
    const named = actions.flatMap(({ gbKey, gbUnits = [] }) => [
      gbKey,
      ...gbUnits.map(({ key }: { key: string }) => key),
    ]);
    const groupbys = new Map(layout.gbys?.groupbys?.map((groupby) => [groupby.unit?.target?.did, groupby]));
    for (const [unit, element] of Object.entries(groupsOf(layout))) {
      const groupby = groupbys.get(unit);
      const all = new Set(groupby?.unit?.elms?.map(({ v }) => v));
      const { [unit]: start = element } = this.start;
      const held = this.grouped.get(unit) ?? {
        element: all.has(start) ? element : start,
        shown: new Map(),
      };
      const former = held.shown.get(layout.k)?.element ?? element;
      const isMeant = named.includes(unit) || named.includes(groupby?.k);
      const isNew = former !== element && (isChosen || former === held.element);
      if (isMeant || isNew) held.element = element;
      held.shown.set(layout.k, { element, all });
      this.grouped.set(unit, held);
      if (!this.firstGroups.has(unit)) this.firstGroups.set(unit, element);
    }
  }

  /** Unit → the element that was chosen of it. */
  get groups(): Record<string, string> {
    return Object.fromEntries(Array.from(this.grouped, ([unit, { element }]) => [unit, element]));
  }

  /** Unit → the group that people are at, also where no layout here has had it. */
  get places(): Record<string, string> {
    return { ...this.start, ...this.groups };
  }

  /**
   * The server has made these changes. Those that leave all rows what they are don't count. What follows others than the
   * given units names them itself.
   */
  take(actions: readonly ManipulationAction[], following: string, findTargets: FindTargets, findList?: FindList): void {
    // People have chosen from the lists as they were before all of them.
    const wholes = actions.map((action) => this.compareToList(action, findTargets, findList));
    for (const [at, action] of actions.entries()) {
      const { act, nodeKey, keyContext, groupByIDs, unitKey } = action;
      const key = nodeKey ?? nodeKeyOf(keyContext);
      // Now: what a grid chooses for a dataset its data tell, which may be gone later.
      const own = action.tks === undefined ? (findTargets(key) ?? following) : unionKeys(action.tks, findTargets(key));
      const targets = () => closure(unionKeys(own, findTargets(key)), findTargets);
      const kind = kindOf(action);
      if (kind === "order") this.sorts.set(keyContext, (this.sorts.get(keyContext) ?? 0) + 1);
      else if (kind === "selection") this.add(controlOf(action), action, targets, wholes[at]);
      else if (kind === "sign") this.turn(action, targets);
      else if (kind === "point") this.add(nodeKey, this.nameTouched(action, findList), targets);
      else if (kind === "step") this.addStep(action, new Set(splitKeys(nodeKey ?? keyContext ?? following)));
      else if (kind === "group") this.chooseGroups(action);
      else if (groupByIDs) this.add(`${act} ${unitKey}`, action, () => new Set([unitKey]));
    }
  }

  /** What is chosen there is left out from now on, or no longer. */
  private turn(action: ManipulationAction, targets: Choice["targets"]): void {
    const control = controlOf(action);
    this.add(`${action.act} ${control}`, action, targets);
    const held = this.made.get(control)?.action ?? this.first.get(control);
    if (held && action.act === "setSelectorInclude") held.include = action["include"];
  }

  /** The layout on show may have none. */
  private chooseGroups({ gbUnits = [] }: ManipulationAction): void {
    for (const { key, value } of gbUnits) {
      const held = this.grouped.get(key);
      if (held) held.element = value;
    }
  }

  /** Tells the choices for a unit from all others. `path` holds its key and those of what is around it. */
  of(path: readonly string[]): number {
    if (!this.made.size && !this.grouped.size && !this.unknown) return 0;
    const text = this.write(path);
    if (!this.numbers.has(text)) this.numbers.set(text, this.numbers.size);
    return this.kept.get(`${path[0]}\n${text}`) ?? this.numbers.get(text)!;
  }

  /** The server has left the rows of that unit as they are: they are those of its former choices, which have that number. */
  keep(path: readonly string[], choice: number): void {
    this.kept.set(`${path[0]}\n${this.write(path)}`, choice);
  }

  /**
   * Whether an answer, which tells what a selector has chosen by now, differs from what people have chosen: the server takes
   * back what another selector no longer offers there.
   */
  differ(control: string, elements: readonly SelectorElement[]): boolean {
    const { action } = this.made.get(control) ?? {};
    const held = action ? action["elemList"] : this.first.get(control)?.texts[0];
    return held !== undefined && nameElements(held) !== nameElements(joinElements(elements.map(({ v }) => v)));
  }

  /**
   * What is chosen for a unit, but for what people have chosen in its `own` control. The list of a selector doesn't depend on
   * whether others are whole.
   */
  private write(path: readonly string[], own?: string, isList = false): string {
    const texts: string[] = [];
    for (const [control, choice] of this.made) {
      if (control === own || ![...choice.targets()].some((key) => path.includes(key))) continue;
      const whole = isList ? undefined : choice.findWhole?.();
      if (this.isFirst(control, choice.action) || this.isFirst(control, whole)) continue;
      texts.push(`${control} ${whole ? textOf(whole) : choice.text}`);
    }
    for (const [unit, { element, shown }] of this.grouped) {
      const layout = shown.get(path.find((key) => shown.has(key)) ?? "");
      const seen = layout?.all.has(element) ? element : layout?.element;
      if (seen !== undefined && seen !== this.firstGroups.get(unit)) texts.push(`${unit} ${seen}`);
    }
    return [...texts.sort(), ...(this.unknown ? [this.unknown] : [])].join("\n");
  }

  /** Whether people are back at what the selector had chosen before they did. */
  private isFirst(control: string, action?: ManipulationAction): boolean {
    const first = this.first.get(control);
    return !!first && !!action && (first.texts.includes(action["elemList"]) || (first.isUnset && isUnset(action)));
  }

  /** A choice in a graph, by what lies there, or by its point where nobody knows that. The same bar may be another one in other data. */
  private nameTouched(action: ManipulationAction, findList?: FindList): ManipulationAction {
    const { act, nodeKey, sliceID } = action;
    const touched: GraphTouch | undefined = action["touched"];
    if (!touched) return action;
    const { chosen, isFromNone } = touched;
    if (isFromNone) this.begin(nodeKey, []);
    const under = chosen && this.write(findList?.(nodeKey)?.path ?? [], nodeKey);
    return { act, nodeKey, sliceID, under, elemList: chosen };
  }

  /**
   * Who has chosen all elements one by one has chosen all, until the list has others or what is chosen is left out. A list that
   * another selector narrows never has all that there is.
   */
  private compareToList(
    action: ManipulationAction,
    findTargets: FindTargets,
    findList?: FindList,
  ): Choice["findWhole"] {
    const { elemList, include, keyContext } = action;
    const list = elemList && include !== false ? findList?.(nodeKeyOf(keyContext) ?? "") : undefined;
    const all = nameElements(joinElements(list?.elements.map(({ v }) => v)));
    if (!all || all !== nameElements(elemList)) return undefined;
    const control = controlOf(action);
    if (this.nameChosen(list!.path, findTargets)) return undefined;
    const write = () =>
      `${this.write(list!.path, control, true)} ${this.made.get(`setSelectorInclude ${control}`)?.text}`;
    const before = write();
    return () => (write() === before ? { ...action, elemList: ELEM_ALL_ID } : undefined);
  }

  /**
   * Names what selectors have chosen for a unit, whatever the document began with: the same when it is opened again. What lets
   * everything through has no name.
   */
  nameFor(path: readonly string[], findTargets: FindTargets): string {
    const layout = path.at(-1) ?? "";
    if (!this.named.has(layout)) this.named.set(layout, new Set(this.first.keys()));
    return this.nameChosen(path, findTargets, this.named.get(layout)!);
  }

  /** `begun`: the selectors whose first choice counts. */
  private nameChosen(
    path: readonly string[],
    findTargets: FindTargets,
    begun: Pick<ReadonlySet<string>, "has"> = this.first,
  ): string {
    const isMeant = (targets: ReadonlySet<string>) => path.some((key) => targets.has(key));
    const names = new Map<string, string>();
    for (const [control, { texts, keys }] of this.first) {
      const isNamed = begun.has(control) && isMeant(closure(keys, findTargets));
      if (isNamed) names.set(control, nameElements(texts[0]));
    }
    for (const [control, choice] of this.made) {
      const { action, text, targets } = choice;
      const whole = choice.findWhole?.();
      if (!isMeant(targets()) || this.isFirst(control, action) || this.isFirst(control, whole)) continue;
      const { elemList, include } = whole ?? action;
      names.set(control, elemList === undefined || include === false ? text : nameElements(elemList));
    }
    const named = [...names].filter(([, name]) => name);
    return named
      .map(([control, name]) => `${control} ${name}`)
      .sort()
      .join();
  }

  /**
   * The choices that lead back from those changes; nothing where one of them can't be taken back by another choice. Rows that
   * were sorted are still the same.
   */
  findWayBack(changes: readonly ManipulationAction[]): ManipulationAction[] | undefined {
    const gbUnits = Object.entries(this.groups).map(([key, value]) => ({ key, value }));
    const back: ManipulationAction[] = [];
    for (const action of changes) {
      const kind = kindOf(action);
      const control = controlOf(action);
      const former = this.made.get(control)?.action;
      const { texts: [elemList] = [], include } = this.first.get(control) ?? {};
      const { keyContext, ctlKey, tks } = action;
      if (kind === "group" && gbUnits.length) back.push({ act: "changeDocGroupBy", gbUnits });
      else if (kind === "selection" && (former || elemList !== undefined)) {
        back.push(former ?? { act: CHOOSE, keyContext, ctlKey, elemList, include, ...(tks && { tks }) });
      } else if (kind && kind !== "order") return undefined;
    }
    return back;
  }

  /** The server has made a change that the page doesn't know. */
  takeUnknown(): void {
    this.unknown++;
  }

  /** What selectors have chosen, and the panels on show, to be chosen again in a newer version of the document. */
  getSelections(): ManipulationAction[] {
    const actions = Array.from(this.made.values(), ({ action }) => action);
    const selections = actions.filter(({ act }) => KINDS[act] === "selection" || KINDS[act] === "sign");
    const panels = Array.from(this.panels.values(), (unitKey) => ({ act: "setCurrentPanel", unitKey }));
    return [...selections, ...panels];
  }

  /** Whether something was chosen that only the document knows in which it was made: a place in a graph, a drill, an order. */
  get haveNameless(): boolean {
    const kinds = Array.from(this.made.values(), ({ action }) => KINDS[action.act]);
    return this.sorts.size > 0 || kinds.some((kind) => kind === "point" || kind === "step");
  }

  /** The elements that a selector has chosen, as far as the page knows. */
  elementsOf(control: string): string | undefined {
    const { action } = this.made.get(control) ?? {};
    return action ? action["elemList"] : this.first.get(control)?.texts[0];
  }

  /** Whether these changes would choose what is chosen already. */
  hold(actions: readonly ManipulationAction[]): boolean {
    const texts = new Set(Array.from(this.made.values(), ({ text }) => text));
    return actions.every((action) => {
      const touched: GraphTouch | undefined = action["touched"];
      return touched ? this.elementsOf(action["nodeKey"]) === touched.chosen : texts.has(textOf(action));
    });
  }

  private add(
    key: string,
    action: ManipulationAction,
    targets: Choice["targets"],
    findWhole?: Choice["findWhole"],
  ): void {
    this.made.delete(key);
    this.made.set(key, { action: choiceOf(action), text: textOf(action), targets, findWhole });
  }

  /** What it leads to depends on the steps before. */
  private addStep(action: ManipulationAction, targets: ReadonlySet<string>): void {
    const key = `step ${[...targets]}`;
    const before = this.made.get(key)?.text ?? "";
    this.add(key, action, () => targets);
    this.made.get(key)!.text += before;
  }
}

/** Names come encoded, and are sent as people read them. */
export const joinElements = (ids: readonly (string | undefined)[] = []): string =>
  string.decodeHtmlString(ids.join(ELEM_SEPARATOR));

/** Elements come with names, or without. */
const nameElements = (elemList?: string): string =>
  splitKeys(elemList)
    .filter((id) => id !== ELEM_ALL_ID && id !== ALL_ELEMENTS)
    .map((id) => normalizeElementId(id, undefined, { viewer: true }))
    .sort()
    .join(ELEM_SEPARATOR);

/** The units that follow, also those behind selectors that follow. */
export function closure(keys: string, findTargets: FindTargets): Set<string> {
  const targets = new Set(splitKeys(keys));
  // The set grows meanwhile.
  for (const key of targets) for (const next of splitKeys(findTargets(key))) targets.add(next);
  return targets;
}
