/** A question that a report or document asks before it runs. */
import { scriptClass } from "../../core/classes";
import { desc, fillPlaces } from "../../core/locale/descriptors";
import { Obj } from "../../core/Obj";
import { publish } from "../../core/root";
import { XMLBuilder } from "../../core/util/xml";
import type { WebElement } from "../server/WebElements";

/** The current-location prompt stands between the two kinds that it is made of. */
export const PromptTypes = publish("zorvquib.prompt.PromptTypes", {
  CONSTANT_PROMPT: 1,
  CONSTANT_GEO_PROMPT: 1.5,
  ELEMENTS_PROMPT: 2,
  OBJECT_PROMPT: 4,
} as const);

/** What a prompt is answered with. */
export const STYLES = {
  TEXT: 1,
  LIST: 2,
  STEPPER: 3,
  SWITCH: 4,
  SLIDER: 5,
  CALENDAR: 6,
  /** A date with its time. */
  TIME: 7,
  GEO: 8,
  BARCODE: 9,
} as const;
export type PromptStyle = (typeof STYLES)[keyof typeof STYLES];

/** An answer as the server sends it, and as it is kept for the next time. */
export interface SavedAnswer {
  ans?: { text?: string; elms?: WebElement[]; xml?: string };
  /** Kept by the prompt for the current location: the answers of those that it fills. */
  geos?: SavedAnswer[];
}

/** A prompt as the server describes it. */
export interface PromptRecord extends SavedAnswer {
  /** Its kind, and the kind that the answer tells. */
  ptp?: number;
  dptp?: number;
  /** A help text, its number, its title. */
  mn?: string;
  pin?: number;
  ttl?: string;
  /** Where the answer belongs. */
  loc?: { pin?: number; did?: string; t?: number };
  min?: string;
  max?: string;
  reqd?: boolean;
  /** XML of the data that elements come from. */
  dsrcs?: string;
  prs?: { n: string; v: string }[];
  hasAns?: boolean;
  /** Of a value. */
  datatp?: number;
  /** The attribute whose elements are offered, those that are suggested, and a filter for them. */
  orgn?: Record<string, any>;
  suggest?: WebElement[];
  fres?: Record<string, any>;
}

export interface PromptCallbacks {
  success?(): void;
  failure?(error?: unknown): void;
}

@scriptClass("zorvquib.prompt.WebPrompt")
export class WebPrompt extends Obj {
  static TYPES = PromptTypes;
  static STYLES = STYLES;

  promptType = 0;
  /** The prompt's properties by name. */
  prs?: Record<string, string>;
  pt = 0;
  pin = 0;
  loc?: PromptRecord["loc"];
  title = "";
  mn = "";
  req = false;
  min?: string | number;
  max?: string | number;
  dataSourcesXML = "";
  hasAnswer?: boolean;
  /** The row that shows it. */
  _renderIdx?: number;

  populate(record: PromptRecord): void {
    this.promptType = record.ptp ?? this.promptType;
    this.pt = record.dptp ?? 0;
    this.mn = record.mn ?? "";
    this.pin = record.pin ?? 0;
    this.title = record.ttl ?? "";
    this.loc = record.loc;
    this.min = record.min ?? "";
    this.max = record.max ?? "";
    this.req = !!record.reqd;
    this.dataSourcesXML = record.dsrcs ?? "";
    this.hasAnswer = !!record.hasAns;
    const properties: Record<string, string> = Object.create(null);
    for (const { n, v } of record.prs ?? []) properties[n] = v;
    this.prs = properties;
  }

  getStyle(): PromptStyle | undefined {
    return undefined;
  }
  getDisplayValue(_fill?: boolean, _store?: boolean): any {}

  /** Throws an error whose message the user reads. */
  validate(answer?: any): void {
    if (this.req && this.isAnswerEmpty(answer)) {
      throw new Error(fillPlaces(desc(8409, "This prompt (#) requires an answer."), this.title));
    }
  }

  isAnswerEmpty(_answer?: any): boolean {
    return false;
  }

  /** Work to be done before the answer can be written. */
  prepareAnswer(callbacks?: PromptCallbacks): void {
    callbacks?.success?.();
  }

  setAnswerValue(..._answer: any[]): any {}

  getAnswerXML(): string {
    const builder = new XMLBuilder();
    this.buildShortPa(builder);
    return builder.toString();
  }

  buildShortPa(builder: XMLBuilder): void {
    builder.addChild("pa").addAttribute("pt", this.pt);
    if (this.loc) {
      const { pin, did, t } = this.loc;
      builder.addAttribute("pin", pin).addAttribute("did", did).addAttribute("tp", t);
    }
    this.buildShortAnswerXML(builder);
    builder.closeElement();
  }

  buildShortAnswerXML(_builder: XMLBuilder): void {}

  populateAnswer(_saved: SavedAnswer): void {}

  buildAnswerObject(): SavedAnswer {
    return {};
  }

  /** Whether people can answer it here. */
  get supported(): boolean {
    return true;
  }
}
