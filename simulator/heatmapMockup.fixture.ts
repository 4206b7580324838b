/** What the loader page draws in its mock-up mode, in a browser without the phone app. */
import { samples } from "./samples";

const { model, docDef } = samples.find(({ id }) => id === "heatmap")!.getConfiguration() as Record<string, unknown>;
Object.assign(globalThis, { dataJSON: model, defnJSON: { defn: docDef } });
