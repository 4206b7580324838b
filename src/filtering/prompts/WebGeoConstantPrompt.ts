import { scriptClass } from "../../core/classes";
import type { XMLBuilder } from "../../core/util/xml";
import { GeoLocation } from "./GeoLocation";
import type { WebConstantPrompt } from "./WebConstantPrompt";
import { type PromptStyle, PromptTypes, type SavedAnswer, STYLES, WebPrompt } from "./WebPrompt";

/** `GeographicCoordinate` of the prompt for a longitude. */
const LONGITUDE = "1";
const SEARCHING = "Searching...";

/** Fills the prompts for latitude and longitude with the place where the device is. */
@scriptClass("zorvquib.prompt.WebGeoConstantPrompt")
export class WebGeoConstantPrompt extends WebPrompt {
  override promptType: number = PromptTypes.CONSTANT_GEO_PROMPT;
  geos?: WebConstantPrompt[];
  /** Latitude and longitude on show. */
  la?: string;
  lo?: string;
  /** The address there. */
  displayLoc?: string;
  private error?: unknown;

  add(prompt: WebConstantPrompt): void {
    (this.geos ??= []).push(prompt);
  }

  override getStyle(): PromptStyle {
    return STYLES.GEO;
  }

  override validate(): void {}

  override setAnswerValue(latitude: number, longitude: number): boolean {
    this.displayLoc = undefined;
    this.error = undefined;
    try {
      this.validate();
      this.setLocation(latitude, longitude);
      return true;
    } catch (error) {
      this.setError(error);
      return false;
    }
  }

  setError(error: unknown): void {
    this.error = error;
  }

  setLocation(latitude: number, longitude: number): void {
    for (const prompt of this.geos ?? []) {
      const coordinate = prompt.prs?.["GeographicCoordinate"];
      if (coordinate === LONGITUDE) prompt.set("answer", String(longitude));
      else if (!coordinate || coordinate === "0") prompt.set("answer", String(latitude));
    }
  }

  override getDisplayValue(): string | undefined {
    const { error } = this;
    if (error) return `Error while updating location: ${(error as Error).message ?? error}`;
    for (const { answer, prs } of this.geos ?? []) {
      if (answer == null || answer === "") return "&lt;Update Current Location&gt;";
      this[prs?.["GeographicCoordinate"] === LONGITUDE ? "lo" : "la"] = String(answer);
    }
    if (this.displayLoc) return this.displayLoc;
    this.mn = SEARCHING;
    this.la ??= "";
    this.lo ??= "";
    return this.la || this.lo ? `(${this.la},${this.lo})` : undefined;
  }

  /** Looks for the address; the list then draws the prompt's row anew. */
  getDisplayLocation(list: { updateItem(index: number): void }): void {
    const { la, lo } = this;
    if (!la || !lo) return;
    GeoLocation.findAddress(
      { lat: Number(la), lng: Number(lo) },
      {
        success: ([first]) => {
          // The device has moved on meanwhile.
          if (la !== this.la || lo !== this.lo) return;
          this.mn = "";
          this.displayLoc = first?.formatted_address;
          list.updateItem(this._renderIdx!);
        },
        failure: () => {
          this.mn = "";
        },
      },
    );
  }

  override populateAnswer({ geos = [] }: SavedAnswer): void {
    geos.forEach((answer, at) => {
      this.geos?.[at]?.populateAnswer(answer);
    });
  }

  override buildAnswerObject(): SavedAnswer {
    return { geos: this.geos?.map((prompt) => prompt.buildAnswerObject()) };
  }

  /** Its prompts answer for themselves. */
  override buildShortPa(builder: XMLBuilder): void {
    for (const prompt of this.geos ?? []) prompt.buildShortPa(builder);
  }
}
