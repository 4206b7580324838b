const CLEAR = /^(transparent|rgba\(.*,\s*0\))$/;

/** The colour that is seen behind the element's content. */
export function seenBackground(element: Element): string {
  for (let at: Element | null = element; at; at = at.parentElement) {
    const { backgroundColor } = getComputedStyle(at);
    if (!CLEAR.test(backgroundColor)) return backgroundColor;
  }
  return "rgb(255, 255, 255)";
}
