/** Joins attributes: those of two tables of a data-import cube, or those of two datasets. */
import { configure } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { ref } from "../../core/registry";
import type { Datasets } from "../../models/grid/datasets";
import type { Dataset, DatasetAttribute, DatasetForm } from "../../models/gridData";
import { EditorConfig } from "../../ui/menus/EditorConfig";
import { InteractiveUnitList } from "../../ui/menus/InteractiveUnitList";
import type { MenuConfig } from "../../ui/menus/MenuConfig";
import { ScrollableContainer } from "../../ui/menus/ScrollableContainer";
import {
  askBeforeEdit,
  type CubeDefinition,
  findTableAttributeMapping,
  getFormColumnInfo,
  type MappingAction,
  type MappingEntry,
  newMappingAction,
  requestDatasetDefinition,
  UNMAPPED,
} from "./cubeMapping";
import { lookups } from "./lookups";

/** The subtype of data-import cubes. */
const CUBE = 779;
/**
 * A role of -1 keeps a form from being joined, unlike 0 or a missing role, which fits any other.
 */
const NO_ROLE = -1;

interface MappedDocument {
  id?: string;
  mid?: string;
  datasets: Datasets;
  getDataService(): { submitUpdates(actions: MappingAction[], callbacks: { success(): void }): void };
  /** The authoring host's own question. */
  warnForEditStandaloneDS?(dataset: Dataset, proceed: () => void): void;
}

/**
 * Where an attribute sits in the cube: the same attribute can be in several tables, and each has
 * its own column for it.
 */
interface Place {
  attributeId: string;
  tableId?: string;
}

/** An attribute that another one can be mapped onto, and its table. */
interface Candidate {
  unit: DatasetAttribute;
  tableId?: string;
}

/**
 * Missing members pass, so an attribute without forms counts as mapped.
 */
const isMapped = ({ der, fgr, ftr }: Partial<DatasetForm>): boolean =>
  der !== UNMAPPED && fgr !== NO_ROLE && ftr !== NO_ROLE;
/** One without a role takes that of the other. */
const areAlike = (role?: number, other?: number): boolean => !role || !other || role === other;

/**
 * Compares first forms only. It checks `da` and `hide` on the other attribute alone;
 * `getAttributeLinkMenu` checks `da` on the first one.
 */
function canJoin(attribute: DatasetAttribute, other: DatasetAttribute): boolean {
  const [form = {}, otherForm = {}]: Partial<DatasetForm>[] = [attribute.fs?.[0], other.fs?.[0]] as any;
  return (
    !other.da &&
    !other.hide &&
    isMapped(form) &&
    isMapped(otherForm) &&
    areAlike(form.fgr, otherForm.fgr) &&
    areAlike(form.ftr, otherForm.ftr)
  );
}

/**
 * Offers attributes that share no table with the given one. With A in T1 and B in T2 and T3, B is
 * offered for A with T3, the last table that holds it. A unit in no table has no `tableId`.
 */
function getCandidates({ att = [], tables = [] }: Dataset, attribute: DatasetAttribute): Candidate[] {
  const idsIn = tables.map(({ did, attRefs = [] }) => ({ did, ids: new Set(attRefs.map((one) => one.did)) }));
  return att.flatMap((unit) => {
    const around = idsIn.filter(({ ids }) => ids.has(unit.did));
    // An attribute that is in a table shares that table with itself, so this also keeps it from
    // being its own candidate.
    if (!canJoin(attribute, unit) || around.some(({ ids }) => ids.has(attribute.did))) return [];
    return [{ unit, tableId: around.at(-1)?.did }];
  });
}

/** What makes the columns of the joined attributes alike: each takes the role that only the other has. */
function getReconciliation(
  definition: CubeDefinition,
  source: Place,
  target: Place,
): { tableId: string; entry: MappingEntry }[] {
  const mappings = [source, target].map(({ tableId, attributeId }) =>
    findTableAttributeMapping(definition, tableId, attributeId),
  );
  // Index 0 collects the source's changes and index 1 the target's, keyed by column.
  const changes = [new Map<string, MappingEntry>(), new Map<string, MappingEntry>()] as const;
  const change = (side: 0 | 1, did: string, more: Partial<MappingEntry>) => {
    // Merges with what the column already has, so that a role and `drvflg` end up in one entry
    // instead of the later one replacing the earlier.
    changes[side].set(did, { did, ...changes[side].get(did), ...more });
  };
  // Forms are paired by `fmid`; one without a column on both sides is passed over.
  for (const { fmid } of mappings[0]!.afmps ?? []) {
    const [from, to] = mappings.map((mapping) => getFormColumnInfo(mapping, fmid));
    if (!from || !to) continue;
    for (const role of ["georole", "timerole"] as const) {
      if (from[role] === to[role]) continue;
      // A source without the role takes the target's. Otherwise the target takes the source's,
      // even if it has another one. With georole 2 and timerole 0 against 0 and 4, the target gets
      // georole 2 and the source timerole 4.
      if (!from[role]) change(0, from.did, { [role]: to[role] });
      else change(1, to.did, { [role]: from[role] });
    }
    if (from.der !== to.der) {
      // The flags are bits, so both columns get the union: neither side loses a derived attribute
      // that it had.
      const drvflg = from.der | to.der;
      change(0, from.did, { drvflg });
      change(1, to.did, { drvflg });
    }
  }
  return [source, target].flatMap(({ tableId }, side) =>
    [...changes[side]!.values()].map((entry) => ({ tableId: tableId!, entry })),
  );
}

/** Maps the source's column onto the target. The callback gets the actions that complete it. */
function linkAttributeMapping(
  dsid: string,
  source: Place,
  target: Place,
  docModel: MappedDocument,
  callback?: (actions: MappingAction[]) => unknown,
): void {
  // The definition is fetched once, before the update, so the later comparison works with the
  // roles that the columns had before they were joined.
  requestDatasetDefinition(docModel.mid, dsid, (definition) => {
    const [from, to] = [source, target].map(({ tableId, attributeId }) =>
      findTableAttributeMapping(definition, tableId, attributeId),
    );
    // Only the column of the source's first form is mapped.
    const column = getFormColumnInfo(from!, from?.afmps?.[0]?.fmid);
    // Without a source column or a target mapping nothing is submitted, and the callback isn't
    // called.
    if (!column || !to) return;
    const newAction = (tableId: string, entry: MappingEntry) => newMappingAction(dsid, tableId, [entry]);
    const entry = { did: column.did, oid: to.aimp.atid };
    // The mapping goes out first with `fg` set. Once it succeeds, the callback gets the role
    // changes followed by the same mapping without `fg`; submitting those is left to the callback.
    docModel.getDataService().submitUpdates([newAction(source.tableId!, { ...entry, fg: 1 })], {
      success() {
        const changes = getReconciliation(definition, source, target);
        callback?.([
          ...changes.map(({ tableId, entry }) => newAction(tableId, entry)),
          newAction(source.tableId!, entry),
        ]);
      },
    });
  });
}

export const attributeLinks = {
  /** Adds the entries that apply to the attribute. */
  getAttributeLinkMenu(
    menu: MenuConfig,
    attribute: DatasetAttribute,
    datasetId: string,
    docModel: MappedDocument,
    callback?: (actions: MappingAction[]) => unknown,
  ): void {
    const { datasets } = docModel;
    const dataset = lookups.getDatasetFromId(datasets, datasetId);
    const { tables = [], hcs, st } = dataset ?? {};
    // The subtype may be a string, hence `Number`. No candidates means no "Map Attributes" entry.
    const candidates =
      dataset && Number(st) === CUBE && tables.length > 1 && !attribute.da && !hcs
        ? getCandidates(dataset, attribute)
        : [];
    const join = ({ unit, tableId }: Candidate) => {
      const target = { attributeId: unit.did, tableId };
      // An attribute in several tables is mapped in each of them, with a request, an update and a
      // callback for each.
      for (const { did, attRefs } of tables) {
        if (!attRefs?.some((one) => one.did === attribute.did)) continue;
        linkAttributeMapping(datasetId, { attributeId: attribute.did, tableId: did }, target, docModel, callback);
      }
    };
    const choose = (unit: DatasetAttribute) => {
      // The list works on copies of the units, so the candidate with its table is found again by
      // id.
      const proceed = () => join(candidates.find((candidate) => candidate.unit.did === unit.did)!);
      // The mapping starts from `proceed`, which is handed to the host's question if it has one
      // and to the common one otherwise.
      if (docModel.warnForEditStandaloneDS) docModel.warnForEditStandaloneDS(dataset!, proceed);
      else askBeforeEdit(proceed);
    };
    if (candidates.length) {
      menu.addEditorMenuItem(desc(13172, "Map Attributes"), docModel.id ?? "", () => {
        const config: EditorConfig = new EditorConfig({
          cssClass: "mapAttribute",
          data: {},
          okVisible: false,
          cancelVisible: false,
          contents: configure(ScrollableContainer, {
            children: [
              configure(InteractiveUnitList, {
                items: candidates.map(({ unit }) => ({ ...unit })),
                listHooks: {
                  // There is no OK button: the click is the choice. `config` can be used inside
                  // its own initializer because this runs only after the editor has been made.
                  select(_list, unit) {
                    config.close();
                    choose(unit);
                  },
                },
              }),
            ],
          }),
        });
        return config;
      });
    }
    // Independent of the candidates: it takes an attribute whose `art` is at most 1 or missing,
    // and a second dataset in the document.
    if ((attribute.art ?? 0) <= 1 && Object.keys(datasets ?? {}).length > 1) {
      menu.addMenuItem(desc(11941, "Link to Other Dataset..."), "", () => {
        ref("zorvquib.qx.ui.editors.AttributeLinkEditor", { dontInst: true })?.open({ attribute, docModel, datasetId });
      });
    }
  },
};
