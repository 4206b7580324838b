import { DocPortlet } from "./DocPortlet";

/** The unit itself, where a portlet with its title stands in its place. */
export const contentOf = (child: any): any => (child instanceof DocPortlet ? child.content : child);
