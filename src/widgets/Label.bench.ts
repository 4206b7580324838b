import { bench, describe } from "vitest";
import { Box } from "./boxes";
import { Label } from "./Label";

const COUNT = 2000;
const host = document.body.appendChild(document.createElement("div"));
const sample = new Label({ text: "label" });
sample.render();
const [before, after] = sample.domNode!.outerHTML.replace(sample.id, "@").split(/@|label(?=<)/);
let made = 0;

describe("building, rendering and destroying 2,000 labels", () => {
  bench("one innerHTML write of the same elements, and plain objects", () => {
    const objects: Record<string, object> = {};
    let markup = "";
    for (let n = 0; n < COUNT; n++) {
      const id = `plain${made++}`;
      const text = `label ${n}`;
      objects[id] = { id, text };
      markup += `${before}${id}${after}${text}</div>`;
    }
    const box = document.createElement("div");
    box.innerHTML = markup;
    host.append(box);
    box.remove();
  });

  bench("labels in a container", () => {
    const children: Label[] = [];
    for (let n = 0; n < COUNT; n++) children.push(new Label({ text: `label ${n}` }));
    const box = new Box({ children, placeholder: host.appendChild(document.createElement("i")) });
    box.render();
    box.destroy();
  });
});
