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

test.each(["Bolts of steel", "براغي طويلة"])(
  "dots take the place of a text that has room with the padding alone: %s",
  (text) => {
    const node = document.body.appendChild(document.createElement("div"));
    node.style.cssText =
      "width:max-content;padding:0 8px;overflow:clip visible;text-overflow:ellipsis;white-space:nowrap";
    node.style.unicodeBidi = "plaintext";
    node.textContent = text;
    expect(isCutOff(node)).toBe(false);
    node.style.width = `${node.clientWidth - 16 - 4}px`;
    expect(isCutOff(node)).toBe(true);
  },
);
