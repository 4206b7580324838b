/** Tells the server what places an attribute names, and which attributes to derive from them. */
import { configure, type Props, scriptClass } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { BFTP } from "../../core/locale/exprCodes";
import type { DatasetAttribute, DatasetForm } from "../../models/gridData";
import { WebCheckList } from "../../ui/lists/WebCheckList";
import { EditorConfig } from "../../ui/menus/EditorConfig";
import { ToolSeparator } from "../../ui/menus/ToolSeparator";
import type { Pulldown } from "../../ui/pulldowns/Pulldown";
import { Label } from "../../widgets/Label";
import type { Widget } from "../../widgets/Widget";
import {
  askBeforeEdit,
  type CubeDefinition,
  findTableAttributeMapping,
  getFormColumnInfo,
  type MappingAction,
  newMappingAction,
  requestDatasetDefinition,
  UNMAPPED,
} from "./cubeMapping";
import { newValuePulldown } from "./valuePulldown";

/** Geographic roles. */
const ROLE = {
  NONE: 0,
  CITY: 1,
  STATE: 2,
  COUNTRY: 3,
  CITY_STATE: 4,
  LATITUDE: 5,
  LONGITUDE: 6,
  CUSTOM: 7,
  ZIP_CODE: 8,
  COUNTY: 9,
  AREA_CODE: 10,
} as const;
/**
 * A single form with this role rules out the whole attribute, even a form that couldn't have been
 * picked.
 */
const NO_PLACE = -1;

/** The bits of a form's derivation flags, for the attributes that the server can derive. */
const FLAGS: Record<number, number> = { [ROLE.COUNTRY]: 1 << 28, [ROLE.STATE]: 1 << 29, [ROLE.CITY]: 1 << 30 };
/** The larger places that follow from a place. */
const PARENTS: Record<number, number[]> = {
  [ROLE.CITY]: [ROLE.COUNTRY, ROLE.STATE],
  [ROLE.STATE]: [ROLE.COUNTRY],
  [ROLE.ZIP_CODE]: [ROLE.COUNTRY, ROLE.STATE, ROLE.CITY],
  [ROLE.COUNTY]: [ROLE.COUNTRY, ROLE.STATE],
};

const getRoleNames = (): Record<number, string> => ({
  [ROLE.NONE]: desc(2057, "None"),
  [ROLE.CITY]: desc(7675, "City"),
  [ROLE.STATE]: desc(7676, "State"),
  [ROLE.COUNTRY]: desc(7674, "Country"),
  [ROLE.CITY_STATE]: `${desc(7675, "City")}, ${desc(7676, "State")}`,
  [ROLE.LATITUDE]: desc(7696, "Latitude"),
  [ROLE.LONGITUDE]: desc(7697, "Longitude"),
  [ROLE.CUSTOM]: desc(2056, "Custom"),
  [ROLE.ZIP_CODE]: desc(7677, "Zip Code"),
  [ROLE.COUNTY]: desc(12919, "County"),
  [ROLE.AREA_CODE]: desc(12973, "Area Code"),
});

const { NONE, COUNTRY, STATE, COUNTY, CITY, ZIP_CODE, LATITUDE, LONGITUDE, CITY_STATE, AREA_CODE, CUSTOM } = ROLE;
const TEXT_ROLES = [NONE, COUNTRY, STATE, COUNTY, CITY, ZIP_CODE];

/** Coordinates are only known of elements, which the ID form tells apart. */
function getRoles({ bftp, idf }: DatasetForm): { n: string; v: number }[] {
  const names = getRoleNames();
  const coordinates = idf ? [LATITUDE, LONGITUDE] : [];
  // Names of places need text. Other forms are left with the roles that digits can express, such
  // as zip and area codes.
  const roles: number[] =
    bftp === BFTP.TEXT
      ? [...TEXT_ROLES, ...coordinates, CITY_STATE, AREA_CODE, CUSTOM]
      : [NONE, ZIP_CODE, AREA_CODE, ...coordinates];
  return roles.map((v) => ({ n: names[v]!, v }));
}

/**
 * A form without a role counts as NONE, which is 0, so the result also serves as a test for having
 * a role.
 */
const roleOf = ({ fgr = ROLE.NONE }: DatasetForm): number => fgr;
const flagsOf = ({ der = 0 }: DatasetForm): number => der;

/**
 * The position depends on the form's list: ZIP_CODE is at index 5 for a text form but at index 1
 * for a number. A role that isn't on offer gives -1.
 */
const indexOfRole = (roles: { v: number }[], form: DatasetForm) => roles.findIndex(({ v }) => v === roleOf(form));

type NamedForm = DatasetForm & { n?: string };
/** What becomes of a form. */
interface RoleChange {
  form: DatasetForm;
  georole: number;
  /**
   * The complete set of flags that the form will have, not just those to add: a bit left out here
   * is a derived attribute given up.
   */
  drvflg: number;
}

/** For each table that feeds the forms, the change of its columns. */
function getActions(
  definition: CubeDefinition,
  attributeId: string,
  datasetId: string,
  tables: readonly { did: string }[],
  changes: readonly RoleChange[],
): MappingAction[] {
  // Each table has its own columns, so a change is repeated for every table that feeds the form:
  // two such tables give two actions. A table without a column for the changed forms gives none.
  return tables.flatMap(({ did: tableId }) => {
    const mapping = findTableAttributeMapping(definition, tableId, attributeId);
    const entries = changes.flatMap(({ form, georole, drvflg }) => {
      const column = getFormColumnInfo(mapping, form.fid);
      return column ? [{ did: column.did, n: form.fnm, georole, drvflg }] : [];
    });
    return entries.length ? [newMappingAction(datasetId, tableId, entries)] : [];
  });
}

/** The places that follow from a role, and their flags. */
function getParents(role: number): { n: string; flag: number }[] {
  const names = getRoleNames();
  // `PARENTS` names only countries, states and cities, and each has its bit in `FLAGS`. A new
  // parent needs a bit there too, otherwise its tick would add nothing to the flags.
  return (PARENTS[role] ?? []).map((parent) => ({ n: names[parent]!, flag: FLAGS[parent]! }));
}

@scriptClass("zorvquib.qx.ui.GeoRoleEditorConfig")
export class GeoRoleEditorConfig extends EditorConfig {
  declare docModel: { mid?: string };
  declare attribute: DatasetAttribute;
  declare datasetId: string;
  /** Those that may feed the attribute. */
  declare tables: readonly { did: string }[];
  declare skipWarning: boolean;
  /** Also hears whether derived attributes will go. */
  declare callback: (actions: MappingAction[], removesAttributes: boolean) => unknown;
  /** Those that can have a role, and the one that has it or would get it first. */
  declare forms: NamedForm[];
  declare before: NamedForm;
  override cssClass = "MarkGeoRole-MenuEditor";
  roles?: Pulldown;
  /** What shows only for roles with larger places around them; the list of those is the last. */
  declare derivedParts: Widget[];

  /**
   * Needs `attribute`, `forms` and `before` to be set already. `derivedParts` is emptied first
   * because the widgets made from the contents add themselves to it.
   */
  override postApplyProperties(): void {
    super.postApplyProperties?.();
    const { before } = this;
    this.derivedParts = [];
    this.data = {
      item: this.attribute,
      geoForm: before,
      geoRole: roleOf(before),
      ongeoFormChange: () => this.showRoles(),
      ongeoRoleChange: () => this.showDerived(),
    };
    this.contents = this.getContents();
    this.fnOk = ({ geoForm: form, geoRole: georole }) => {
      // The editor has gone when the user or the server answers.
      const change = { form, georole, drvflg: this.getFlags() };
      // The flags were read from the list beforehand, so `submit` can run late without needing the
      // widgets.
      if (this.skipWarning) this.submit(change);
      else askBeforeEdit(() => this.submit(change));
    };
  }

  private get derivedList(): WebCheckList {
    return this.derivedParts.at(-1) as WebCheckList;
  }

  private getContents(): Props[] {
    const { before, forms } = this;
    // Inside `postCreate`, `this` is the new widget, so the editor's configuration is reached
    // through this name.
    const config = this;
    const cssClass = "MarkGeoRolePullDown";
    const roles = getRoles(before);
    const hasForms = { visible: forms.length > 1 };
    // Shared by separator, label and list. They register as they are created, and `derivedList`
    // takes the last one, so the list has to stay last in the contents.
    const derived = {
      visible: getParents(roleOf(before)).length > 0,
      postCreate(this: any) {
        config.derivedParts.push(this);
      },
    };
    const info = (text: string, more?: object) => configure(Label, { cssClass: "menu-info-text", text, ...more });
    return [
      info(desc(13522, "Select Attribute Form:"), hasForms),
      { ...newValuePulldown(forms, forms.indexOf(before), "geoForm", cssClass, (form) => form), ...hasForms },
      configure(ToolSeparator, hasForms),
      info(desc(13523, "Select Geographic Type:")),
      {
        ...newValuePulldown(roles, indexOfRole(roles, before), "geoRole", cssClass),
        postCreate(this: Pulldown) {
          config.roles = this;
        },
      },
      configure(ToolSeparator, derived),
      info(desc(13524, "(Optional) Create Additional Attributes:"), derived),
      configure(WebCheckList, {
        items: getParents(roleOf(before)),
        selectedIndices: this.getTicks(roleOf(before)),
        ...derived,
      }),
    ];
  }

  /** Another form begins with its own role. */
  private showRoles(): void {
    // The list of roles is replaced first, since a number offers other roles than a text. The
    // index is then looked up in the new list, and the change of `geoRole` leads on to
    // `showDerived`.
    const { geoForm } = this.data;
    const roles = getRoles(geoForm);
    this.roles?.set("items", roles);
    this.data.set("geoRole", roleOf(geoForm));
    this.roles?.set("selectedIndex", indexOfRole(roles, geoForm));
  }

  private showDerived(): void {
    const { geoRole } = this.data;
    const parents = getParents(geoRole);
    this.derivedList.set("items", parents);
    this.derivedList.set("selectedIndices", this.getTicks(geoRole));
    // Separator, label and list come and go together, and the editor is refitted only after that,
    // when its final parts are known.
    for (const part of this.derivedParts) part.set("visible", parents.length > 0);
    this.refit();
  }

  /** The attributes that are derived already. */
  private getTicks(role: number): Record<number, true> {
    const flags = flagsOf(this.before);
    // Keys are positions in the list of parents, not roles. For a city the parents are country and
    // state, so flags of 1 << 29 tick index 1 and give { 1: true }.
    return Object.fromEntries(getParents(role).flatMap(({ flag }, index) => (flags & flag ? [[index, true]] : [])));
  }

  private getFlags(): number {
    const { items, selectedIndices } = this.derivedList;
    // The reverse of `getTicks`: each ticked row adds its bit, so ticking just the country of a
    // city gives 1 << 28. A role without parents has an empty list and gives 0.
    return items.reduce((flags, { flag }, index) => (selectedIndices[index] ? flags | flag : flags), 0);
  }

  private submit(change: RoleChange): void {
    const { attribute, before, callback, datasetId, docModel, tables } = this;
    const { form, georole, drvflg } = change;
    // The columns are looked up in the definition that the server returns now, after the user has
    // agreed.
    requestDatasetDefinition(docModel.mid, datasetId, (definition) => {
      const changes: RoleChange[] = [];
      // One form of an attribute has a role.
      if (form !== before && roleOf(before)) changes.push({ form: before, georole: ROLE.NONE, drvflg: 0 });
      // Confirming without a change adds nothing here, so no action results and the callback isn't
      // called.
      if (roleOf(form) !== georole || flagsOf(form) !== drvflg) changes.push(change);
      const actions = getActions(definition, attribute.did, datasetId, tables, changes);
      // Finds bits that a form had and now loses. With country and state before and only country
      // now, the state bit remains and the result is true. A form that gives up its role loses all
      // its bits.
      const removes = changes.some((one) => (flagsOf(one.form) & ~one.drvflg) !== 0);
      if (actions.length) callback(actions, removes);
    });
  }
}

export const geoRoles = {
  /** Null when the attribute can't name places. */
  getMarkGeoRoleEditorCfg(
    docModel: { mid?: string },
    attribute: DatasetAttribute,
    datasetId: string,
    skipWarning: boolean,
    tables: readonly { did: string }[],
    callback: GeoRoleEditorConfig["callback"],
  ): EditorConfig | null {
    const { fs = [] } = attribute;
    // The forms are copied to get the `n` that the pulldown shows, which leaves the attribute's
    // own forms as they are.
    const forms = fs
      .filter(({ bftp, der }) => (bftp === BFTP.NUMBER || bftp === BFTP.TEXT) && der !== UNMAPPED)
      .map((form) => ({ ...form, n: form.fnm }));
    if (!forms.length || fs.some(({ fgr }) => fgr === NO_PLACE)) return null;
    // The last form with a role wins, then the ID form, then the first. It has to be an element of
    // `forms` and not a copy, because `indexOf` and the comparison in `submit` go by identity.
    const before = forms.filter(roleOf).at(-1) ?? forms.find(({ idf }) => idf) ?? forms[0]!;
    return new GeoRoleEditorConfig({ docModel, attribute, datasetId, skipWarning, tables, callback, forms, before });
  },
};
