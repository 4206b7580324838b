import { expect, test } from "vitest";
import { withLetters } from "./cellStyles";

test("cells with a light fill and no colour of their letters can be read on dark grounds, and stay as they are elsewhere", () => {
  const styles = document.head.appendChild(document.createElement("style"));
  styles.textContent = withLetters(`
    .fill, .own { background-color: #bfe3c6 } .own { color: #f00 } .both { background: #fff; color: #f00 }
    .night { background-color: #234 } .glass { background-color: rgba(255, 255, 255, 0.2) }`);
  const cells = ["fill", "own", "both", "night", "glass", "fill xtab-selected-cell", "fill iggroup"];
  const lettersOn = (ground: string) => {
    const row = document.body.appendChild(document.createElement("div"));
    row.className = ground;
    row.style.color = "#abc";
    row.innerHTML = cells.map((name) => `<p class="${name}">1</p>`).join("");
    return Array.from(row.children, (cell) => getComputedStyle(cell).color);
  };
  const [given, own] = ["rgb(170, 187, 204)", "rgb(255, 0, 0)"];
  expect(lettersOn("quib-theme-dark")).toEqual(["rgb(37, 48, 59)", own, own, given, given, given, given]);
  expect(lettersOn("quib-theme-light")).toEqual([given, own, own, given, given, given, given]);
});
