/** Hebrew, Arabic and their relatives. */
const RIGHT_TO_LEFT = /[\u0590-\u08FF\uFB1D-\uFDFF\uFE70-\uFEFC]/;

/** The style sheet makes the letters of a long number smaller, and can't count them. */
export function countLetters(node: HTMLElement | undefined, text: string): void {
  node?.style.setProperty("--letters", `${text.length}`);
}

/**
 * Whether an element has no room for its text. `scrollWidth` doesn't count what sticks out on the left, nor the paddings of an
 * element that cuts its text at its side alone: there the text ends in dots before it has reached them.
 */
export function isCutOff(node: Element): boolean {
  if (node.scrollWidth > node.clientWidth) return true;
  const style = getComputedStyle(node);
  const endsInDots = style.overflowX === "clip";
  if (!endsInDots && !RIGHT_TO_LEFT.test(node.textContent!)) return false;
  const range = document.createRange();
  range.selectNodeContents(node);
  const text = range.getBoundingClientRect();
  const box = node.getBoundingClientRect();
  if (!endsInDots) return text.left < box.left;
  const room = box.width - Number.parseFloat(style.paddingLeft) - Number.parseFloat(style.paddingRight);
  // Widths are rounded.
  return text.width > room + 0.5;
}
