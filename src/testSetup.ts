/**
 * Runs in every unit test file. After each test the page is as it was before: what the test has made is destroyed, its
 * elements are gone, the clock is real, and mocks, the page's globals and the framework's members are back. So tests
 * clean up nothing of that themselves. What a file makes outside its tests stays to its end.
 */
import { afterEach, beforeEach, vi } from "vitest";

const page = globalThis as Record<string, any>;
/** The globals that host and page share. */
const SHARED = /^(zorv|getLocaleString$|widget|onerror$)/;
const sharedNow = () => Object.fromEntries(Object.entries(page).filter(([name]) => SHARED.test(name)));
const elementsNow = () => [...document.head.children, ...document.body.childNodes];

let globals: Record<string, any>;
let framework: Record<string, any>;
let elements: Set<Node>;
let objects: Set<string>;

beforeEach(() => {
  globals = sharedNow();
  framework = { ...page["zorvquib"] };
  elements = new Set(elementsNow());
  objects = new Set(Object.keys(framework["all"] ?? {}));
});

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  const { all } = framework;
  for (const id in all) {
    if (objects.has(id)) continue;
    all[id]?.destroy?.();
    // Stand-ins can't be destroyed.
    delete all[id];
  }
  for (const node of elementsNow()) if (!elements.has(node)) node.remove();
  for (const name in sharedNow()) if (!(name in globals)) delete page[name];
  Object.assign(page, globals);
  Object.assign(page["zorvquib"] ?? {}, framework);
});
