const heightOf = (node: Element): number => node.getBoundingClientRect().height;

/** Beside locked headers a row stands in two tables. It is as high as its higher part. Answers whether rows have grown. */
export function levelRows(bodies: readonly [HTMLTableSectionElement, HTMLTableSectionElement]): boolean {
  // Bodies of the same height may still differ in their rows: one is higher here, another one there.
  const heights = bodies.map(({ rows }) => Array.from(rows, heightOf));
  let hasGrown = false;
  bodies.forEach(({ rows }, at) => {
    const [own, beside] = [heights[at]!, heights[1 - at]!];
    own.forEach((height, row) => {
      if (!(height < beside[row]!)) return;
      rows[row]!.style.height = `${beside[row]}px`;
      hasGrown = true;
    });
  });
  return hasGrown;
}
