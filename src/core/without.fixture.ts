/** Stands for the object of another host: the same one, but nobody outside finds the members of these names. */
export function without<T extends object>(object: T, names: string): T {
  const hidden = new Set<PropertyKey>(names.split(" "));
  return new Proxy(object, {
    get(target, name) {
      const member = hidden.has(name) ? undefined : Reflect.get(target, name);
      return typeof member === "function" ? member.bind(target) : member;
    },
  });
}
