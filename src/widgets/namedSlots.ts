import { slot } from "./slot";

/** Slots for templates that name their elements: `<div data-slot="legend">` becomes the widget's member `legend`. */
export const namedSlots = (markup: string): Record<string, (this: any) => any> =>
  Object.fromEntries(
    [...markup.matchAll(/data-slot="(\w+)"/g)].map(([, name]) => [name!, slot(`[data-slot="${name}"]`)]),
  );
