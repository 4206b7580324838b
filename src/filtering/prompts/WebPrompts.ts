/** All prompts of a report or document, in the order in which they are asked, and their answers. */
import { type Props, scriptClass } from "../../core/classes";
import { Obj } from "../../core/Obj";
import { publish, zorvquib } from "../../core/root";
import { XMLBuilder } from "../../core/util/xml";
import { WebConstantPrompt } from "./WebConstantPrompt";
import { WebElementsPrompt } from "./WebElementsPrompt";
import { WebGeoConstantPrompt } from "./WebGeoConstantPrompt";
import { type PromptCallbacks, type PromptRecord, PromptTypes, type SavedAnswer, type WebPrompt } from "./WebPrompt";
import { WebUnsupportedPrompt } from "./WebUnsupportedPrompt";

const ENGLISH = 1033;

/** What may be wrong with an answer, for code that looks the names up. */
publish("zorvquib.Enum.Validation.STATUSCODE", {
  VALID: 0,
  INVALID_DATATYPE: 1,
  EXCEEDS_MIN_VALUE: 2,
  EXCEEDS_MAX_VALUE: 3,
  EXCEEDS_MIN_LENGTH: 4,
  EXCEEDS_MAX_LENGTH: 5,
  EXCEEDS_MIN_COUNT: 6,
  EXCEEDS_MAX_COUNT: 7,
  INVALID_ANSWERS: 8,
  NO_INPUT: 9,
  NO_PERSONAL_ANSWER_NAME: 10,
  INCOMPLETE_CONDITION: 11,
  TRUNCATED: 12,
  INCOMPLETE_CONDITION_ON_AUTO_NODE: 13,
  INVALID_PERSONAL_ANSWER_NAME: 14,
  DUPLICATED: 15,
  INVALID: 999,
});

@scriptClass("zorvquib.prompt.WebPrompts")
export class WebPrompts extends Obj {
  /** Locale id of the answers. */
  lcl = ENGLISH;
  /** The model that asks. */
  host?: any;
  /** Prompts for latitude and longitude are asked as one. */
  mergeGeoPrompts = true;
  declare prompts: WebPrompt[];

  override init({ rsl, ...props }: Props = {}): void {
    this.prompts = [];
    super.init(props);
    this.populate(rsl);
  }

  /** Takes the server's list. Its prompts end with it, or when another one comes. */
  populate({ lcl, prompts = [] }: { lcl?: number; prompts?: PromptRecord[] } = {}): void {
    if (lcl) this.lcl = lcl;
    this.destroyDisposables();
    this.prompts = [];
    let location: WebGeoConstantPrompt | undefined;
    for (const record of prompts) {
      const prompt = this.addDisposable(newPrompt(record.ptp));
      prompt.populate(record);
      const isPlace = prompt instanceof WebConstantPrompt && prompt.prs?.["DisplayStyle"] === "GeoLocation";
      if (!isPlace || !this.mergeGeoPrompts) {
        this.prompts.push(prompt);
        continue;
      }
      if (!location) {
        location = this.addDisposable(new WebGeoConstantPrompt({ title: "Current Location" }));
        this.prompts.push(location);
      }
      location.add(prompt);
    }
  }

  get(index: number): WebPrompt | undefined {
    if (index >= this.size()) zorvquib.alert("index is out of boundary.");
    return this.prompts[index];
  }

  size(): number {
    return this.prompts.length;
  }

  isEmpty(): boolean {
    return !this.size();
  }

  hasSupported(): boolean {
    return this.prompts.some(({ supported }) => supported);
  }

  /** Throws the error of the first prompt whose answer doesn't do. */
  validate(): true {
    for (const prompt of this.prompts) prompt.validate();
    return true;
  }

  /** Answers that were kept; they may belong to other prompts by now. */
  populateAnswers(saved: SavedAnswer[]): void {
    this.prompts.forEach((prompt, at) => {
      if (saved[at]) prompt.populateAnswer(saved[at]);
    });
  }

  buildAnswerObject(): SavedAnswer[] {
    return this.prompts.map((prompt) => prompt.buildAnswerObject());
  }

  /** Prepares one after the other, up to the first that fails. */
  prepareAnswer({ success, failure }: PromptCallbacks = {}): void {
    const { prompts } = this;
    const prepare = (at: number): void => {
      if (at === prompts.length) success?.();
      else prompts[at]!.prepareAnswer({ success: () => prepare(at + 1), failure: (error) => failure?.(error) });
    };
    prepare(0);
  }

  getAnswerXML(): string {
    return this.buildShortAnswerXML().toString();
  }

  buildShortAnswerXML(builder = new XMLBuilder()): XMLBuilder {
    builder.addChild("rsl").addAttribute("lcl", this.lcl);
    for (const prompt of this.prompts) prompt.buildShortPa(builder);
    return builder.closeElement();
  }
}

function newPrompt(type?: number): WebPrompt {
  if (Number(type) === PromptTypes.CONSTANT_PROMPT) return new WebConstantPrompt();
  return Number(type) === PromptTypes.ELEMENTS_PROMPT ? new WebElementsPrompt() : new WebUnsupportedPrompt();
}
