import { scriptClass } from "../../core/classes";
import type { XMLBuilder } from "../../core/util/xml";
import { type PromptRecord, type SavedAnswer, WebPrompt } from "./WebPrompt";

/** A prompt that can't be answered here: its answer goes back as it came. */
@scriptClass("zorvquib.prompt.WebUnsupportedPrompt")
export class WebUnsupportedPrompt extends WebPrompt {
  answerXml = "";

  override populate(record: PromptRecord): void {
    super.populate(record);
    if (record.ans?.xml) this.answerXml = record.ans.xml;
  }

  override getAnswerXML(): string {
    return this.answerXml;
  }

  override buildShortPa(builder: XMLBuilder): void {
    builder.addRawXML(this.answerXml);
  }

  override buildAnswerObject(): SavedAnswer {
    return this.answerXml ? { ans: { xml: this.answerXml } } : {};
  }

  override get supported(): boolean {
    return false;
  }
}
