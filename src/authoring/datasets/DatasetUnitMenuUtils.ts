/** What the menus of an authoring host do with the objects of a document's datasets. */
import { publish } from "../../core/root";
import { attributeLinks } from "./attributeLinks";
import { datasetContents } from "./datasetContents";
import { dataTypes } from "./dataTypes";
import { derivedMetrics } from "./derivedMetrics";
import { geoRoles } from "./geoRoles";
import { lookups } from "./lookups";
import { menuItems } from "./menuItems";
import { timeAttributes } from "./timeAttributes";

export const DatasetUnitMenuUtils = publish("zorvquib.qx.ui.DatasetUnitMenuUtils", {
  ...lookups,
  ...menuItems,
  ...derivedMetrics,
  ...attributeLinks,
  ...geoRoles,
  ...dataTypes,
  ...timeAttributes,
  ...datasetContents,
});
