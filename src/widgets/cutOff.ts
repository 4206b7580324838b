/** Hebrew, Arabic and their relatives. */
const RIGHT_TO_LEFT = /[\u0590-\u08FF\uFB1D-\uFDFF\uFE70-\uFEFC]/;

/** Whether an element has no room for its text. `scrollWidth` doesn't count what sticks out on the left. */
export function isCutOff(node: Element): boolean {
  if (node.scrollWidth > node.clientWidth) return true;
  if (!RIGHT_TO_LEFT.test(node.textContent!)) return false;
  const text = document.createRange();
  text.selectNodeContents(node);
  return text.getBoundingClientRect().left < node.getBoundingClientRect().left;
}
