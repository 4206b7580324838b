/** A deep copy without class: inherited members become own members. Empty values give null. */
export function clone<T>(value: T): T | null {
  if (!value) return null;
  if (typeof value !== "object") return value;
  if (Array.isArray(value)) {
    // The first item decides: a list of texts or numbers is copied one level deep.
    const holdsObjects = typeof value[0] === "object" && value[0] !== null;
    return (holdsObjects ? value.map(cloneMember) : value.slice()) as T;
  }
  const copy: any = {};
  for (const name in value) copy[name] = cloneMember(value[name]);
  return copy;
}

const cloneMember = (value: unknown) => (typeof value === "object" && value !== null ? clone(value) : value);
