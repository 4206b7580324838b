/**
 * What the factories share. They name the classes that they make by text and look them up when one is needed: a page
 * carries a controller or view without its factory knowing, and may lack it.
 */
import type { Props } from "../../core/classes";
import { type AnyMap, walk, zorvquib } from "../../core/root";

/** The user reads it. */
function refuse(what: string): never {
  throw new Error(`The app can't open this yet. Missing: ${what}`);
}

/** A class by its name below the root. */
export const findClass = (name: string): any => walk(name, zorvquib) || refuse(name.split(".").pop()!);

export const make = (name: string, config?: Props): any => new (findClass(name))(config);

/** For each key an operation "new" + key + kind, which makes an object of the class with that name. */
export function makers(kind: string, classes: Record<string, string>): AnyMap {
  const made: AnyMap = {};
  for (const key in classes) made[`new${key}${kind}`] = (config?: Props) => make(classes[key]!, config);
  return made;
}

/** What the factory's maker for that key makes. */
export function makeByKey(factory: object, key: string | undefined, kind: string, config?: Props): any {
  const maker = (factory as AnyMap)[`new${key}${kind}`];
  return maker ? maker.call(factory, config) : refuse(key ? key + kind : kind.toLowerCase());
}
