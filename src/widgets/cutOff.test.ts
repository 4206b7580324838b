import { expect, test } from "vitest";
import { isCutOff } from "./cutOff";

test.each([
  ["Bolts", false],
  ["Bolts of stainless steel", true],
  ["براغي", false],
  ["براغي طويلة من الفولاذ المقاوم للصدأ", true],
])("whether a text has room, whichever way it runs: %s", (text, isCut) => {
  for (const overflow of ["visible", "clip visible"]) {
    const node = document.body.appendChild(document.createElement("div"));
    node.style.cssText = `width:6em;padding:0 8px;overflow:${overflow};text-overflow:ellipsis;white-space:nowrap`;
    node.style.unicodeBidi = "plaintext";
    node.textContent = text;
    expect(isCutOff(node)).toBe(isCut);
  }
});
