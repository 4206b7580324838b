/** Which attributes of a document's datasets an attribute can be linked to, and by which of their forms. */
import type { AnyMap } from "../../core/root";
import type { DatasetAttribute, DatasetForm } from "../../models/gridData";

/** An attribute's form leads to a form of another attribute. A new link has no target yet. */
export interface Link {
  srcAttrId: string;
  srcFormId: string;
  tgtAttrId?: string;
  tgtFormId?: string;
}

/** A dataset, or a part of one that is built of tables, dimensions and hierarchies. */
export interface Group {
  n: string;
  did: string;
  level: number;
  parent?: Group;
}

export interface Target extends DatasetAttribute {
  /** The dataset or table that holds it. */
  dsId: string;
  group: Group;
}

/** An entry of a list of targets. Without a target it says that there is none. */
export interface TargetEntry {
  n: string;
  v?: Target;
  /** The name, with its datasets when other attributes have the same name. */
  tt: string;
}

export interface FormEntry {
  n: string;
  v: string;
  idf?: boolean;
}

/** What the server says about one form of the attribute. */
export interface Candidates {
  ats?: { at: string; fms?: { fm: string }[] }[];
}

/** The links that begin at the attribute. */
export const readLinks = (links: Record<string, string[]> | undefined, attributeId: string): Required<Link>[] =>
  Object.entries(links ?? {}).flatMap(([source, targets]) => {
    const [srcAttrId = "", srcFormId = ""] = source.split(" ");
    if (srcAttrId !== attributeId) return [];
    return targets.map((target) => {
      const [tgtAttrId = "", tgtFormId = ""] = target.split(" ");
      return { srcAttrId, srcFormId, tgtAttrId, tgtFormId };
    });
  });

/** Attributes with derived elements are linked by their ID. */
export const getLinkForms = ({ fs = [], de }: DatasetAttribute): FormEntry[] =>
  fs
    .filter(({ obf, idf }: DatasetForm) => obf && (!de || idf))
    .map(({ fnm, fid, idf }) => ({ n: fnm ?? "", v: fid, ...(idf && { idf }) }));

/** All attributes of the datasets in their order. */
export function listTargets(datasets: Record<string, AnyMap>): Target[] {
  const targets: Target[] = [];
  const add = (holder: AnyMap, group: Group, dsId: string) => {
    for (const attribute of holder["att"] ?? []) targets.push({ ...attribute, dsId, group });
  };
  const below = ({ did, n }: AnyMap, parent: Group): Group => ({ n, did, level: parent.level + 1, parent });
  for (const dataset of Object.values(datasets)) {
    const { did, name, tables } = dataset;
    if (!isMDXDataset(dataset)) {
      add(dataset, { n: name, did, level: 0 }, did);
      continue;
    }
    for (const table of tables) {
      const top = { n: table.n, did: table.did, level: 0 };
      for (const dimension of table.dimensions ?? []) {
        const group = below(dimension, top);
        for (const hierarchy of dimension.hierarchies ?? []) add(hierarchy, below(hierarchy, group), table.did);
      }
    }
  }
  return targets;
}

/** Whether the dataset is built of tables with dimensions. */
const isMDXDataset = ({ tables }: AnyMap): boolean => !!tables?.some(({ dimensions }: AnyMap) => dimensions);

/** The groups that begin with the entry, as seen from the entry before it, the largest first. */
export function getNewGroups(entry: TargetEntry, before?: TargetEntry): Group[] {
  const known = new Set<Group>();
  for (let group = before?.v?.group; group; group = group.parent) known.add(group);
  const groups: Group[] = [];
  for (let group = entry.v?.group; group && !known.has(group); group = group.parent) groups.unshift(group);
  return groups;
}

/** The targets of the forms that the server was asked about. */
export class LinkTargets {
  private readonly targets = new Map<string, Target[]>();
  /** Form → target attribute → its forms that fit. */
  private readonly forms = new Map<string, Map<string, Set<string>>>();

  constructor(
    private readonly all: Target[],
    /** The attribute's own dataset has no targets. */
    private readonly isOwn: (attributeId: string) => boolean,
  ) {}

  has(formId: string): boolean {
    return this.targets.has(formId);
  }

  /** Takes an answer over. What is linked already can stay so. */
  take(formId: string, { ats = [] }: Candidates, links: Required<Link>[]): void {
    const allowed = new Map<string, Set<string>>();
    const allow = (attributeId: string, ids: string[]) =>
      allowed.set(attributeId, new Set([...(allowed.get(attributeId) ?? []), ...ids]));
    for (const { at, fms = [] } of ats)
      if (!this.isOwn(at))
        allow(
          at,
          fms.map(({ fm }) => fm),
        );
    for (const link of links) if (link.srcFormId === formId) allow(link.tgtAttrId, [link.tgtFormId]);
    this.forms.set(formId, allowed);
    this.targets.set(
      formId,
      this.all.filter(({ did }) => allowed.has(did)),
    );
  }

  getForms(formId: string, target: DatasetAttribute): FormEntry[] {
    const allowed = this.forms.get(formId)?.get(target.did);
    return getLinkForms(target).filter(({ v }) => allowed?.has(v));
  }

  getEntries(formId: string, noneText: string): TargetEntry[] {
    const targets = this.targets.get(formId) ?? [];
    /** Name → attribute → the datasets that hold it. */
    const holders = new Map<string, Map<string, string[]>>();
    for (const { n = "", did, group } of targets) {
      let top = group;
      while (top.parent) top = top.parent;
      const named = holders.get(n) ?? holders.set(n, new Map()).get(n)!;
      named.set(did, [...(named.get(did) ?? []), top.n]);
    }
    const entries = targets
      .filter((target) => this.getForms(formId, target).length)
      .map((v) => {
        const { n = "", did } = v;
        const named = holders.get(n)!;
        return { n, v, tt: named.size > 1 ? `${n} (${named.get(did)!.join()})` : n };
      });
    return entries.length ? entries : [{ n: noneText, tt: noneText }];
  }
}
