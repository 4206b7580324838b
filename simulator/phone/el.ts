/** Makes an element with members and children; empty children are left out. */
export function el<K extends keyof HTMLElementTagNameMap>(
  tag: K,
  members: Partial<Record<keyof HTMLElementTagNameMap[K], unknown>> = {},
  ...children: (Node | string | false | undefined)[]
): HTMLElementTagNameMap[K] {
  const made = Object.assign(document.createElement(tag), members);
  made.append(...(children.filter((child) => !!child) as (Node | string)[]));
  return made as HTMLElementTagNameMap[K];
}
