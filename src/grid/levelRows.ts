const heightOf = (node: Element): number => node.getBoundingClientRect().height;

/** Beside locked headers a row stands in two tables. It is as high as its higher part. Answers whether rows have grown. */
export function levelRows(bodies: readonly [HTMLTableSectionElement, HTMLTableSectionElement]): boolean {
  if (heightOf(bodies[0]) === heightOf(bodies[1])) return false;
  const heights = bodies.map(({ rows }) => Array.from(rows, heightOf));
  bodies.forEach(({ rows }, at) => {
    const [own, beside] = [heights[at]!, heights[1 - at]!];
    own.forEach((height, row) => {
      if (height < beside[row]!) rows[row]!.style.height = `${beside[row]}px`;
    });
  });
  return true;
}
