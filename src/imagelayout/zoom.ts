/** How far image layouts are zoomed. */
export const [LEAST, MOST] = [1, 2];

/** The scroll range of content at a scale, in a room of that size. */
export function rangeOf(content: number, room: number): { start: number; end: number } {
  const excess = content - room;
  return { start: Math.min(excess, 0), end: Math.max(excess, 0) };
}
