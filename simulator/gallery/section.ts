import { plainPixel } from "../../src/core/density";

/** The framework of the bundle in the page: the gallery shows the classes as they ship. */
export const zorvquib = (globalThis as any).zorvquib;

/** A widget's configuration; its `onRender` may bring the widget into the state to be shown. */
export interface Sample {
  /** The class, or its name. */
  scriptClass: any;
  [member: string]: any;
}

/** A size as a configuration has it, from one at 160 dots per inch. */
export const plainSize = (pixels: number): string => `${pixels * plainPixel()}px`;

export interface Section {
  title: string;
  /** Pixels that a sample needs beside the others, at 160 dots per inch. */
  width?: number;
  /** Caption → widget. */
  samples: Record<string, Sample>;
}

/** A class made of another one and mixins, for a sample that shows what a mixin does. */
export const withMixins = (base: string, ...mixins: string[]) =>
  zorvquib.DynamicClassFactory.newComponent(
    zorvquib.walk(base, zorvquib),
    mixins.map((name) => zorvquib.walk(name, zorvquib)),
  );

const lines = (...shapes: string[]) =>
  `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24" fill="none" stroke="#2768a2" stroke-width="2" stroke-linecap="round" stroke-linejoin="round">${shapes.join("")}</svg>`,
  )}`;

/** Small pictures for the samples. */
export const pictures = {
  pencil: lines(`<path d="M4 20l1-4L16 5l3 3L8 19z"/>`),
  chart: lines(`<path d="M4 4v16h16M8 16v-5M12 16V7M16 16v-7"/>`),
};
