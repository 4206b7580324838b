/**
 * The sections of the page "All widgets". Each family of widgets has a file, which a line here takes up. A section has an
 * address, such as `?report=widgets&section=Menus`.
 */
import { basics } from "./basics";
import { charts } from "./charts";
import { conditions } from "./conditions";
import { datasetMenus } from "./datasets";
import { dialogs } from "./dialogs";
import { dials } from "./dials";
import { dragging } from "./dragging";
import { fields } from "./fields";
import { filters } from "./filters";
import { formats } from "./formats";
import { formulas } from "./formulas";
import { graphs } from "./graphs";
import { plainGrids } from "./grids";
import { links } from "./links";
import { lists } from "./lists";
import { longLists } from "./longLists";
import { mapped } from "./mapped";
import { menus } from "./menus";
import { objects } from "./objects";
import { photos } from "./photos";
import { pickers } from "./pickers";
import { popups } from "./popups";
import { pulldowns } from "./pulldowns";
import type { Section } from "./section";
import { selectors } from "./selectors";
import { suggestions } from "./suggestions";
import { visualizations } from "./visualizations";

/**
 * Joins the lists of all families into the one array that the gallery page reads. Its order is the
 * order of the sections on the page and of the choices in the page's selector, so moving a line
 * moves the family in both. The page picks a section by comparing titles, so a title should occur
 * once: sections that share one are shown together, and a title that no section has makes the page
 * throw an error.
 */
export const sections: Section[] = [
  ...basics,
  ...dragging,
  ...popups,
  ...dialogs,
  ...fields,
  ...pulldowns,
  ...suggestions,
  ...pickers,
  ...lists,
  ...longLists,
  ...mapped,
  ...dials,
  ...objects,
  ...menus,
  ...selectors,
  ...conditions,
  ...formulas,
  ...filters,
  ...visualizations,
  ...photos,
  ...charts,
  ...graphs,
  ...plainGrids,
  ...formats,
  ...links,
  ...datasetMenus,
];
