/** The editors of formulas, which the simulator's server checks. Below them stands what their callbacks get. */
import { type Section, zorvquib } from "./section";

/**
 * Describes two formula editors, each in a box with a label that reports the outcome. Formulas
 * travel as lists of tokens: typed text goes in as one new token, and checked tokens are joined
 * into a text again for the label. The editors reach that label through their parent, by its
 * alias.
 */
const FRAME = "border:0.0625rem solid var(--line);border-radius:0.25rem";
const typed = (v: string) => [{ v, isNew: true }];
const textOf = (tokens: { v: unknown }[]) => tokens.map(({ v }) => v).join(" ");

/** An editor with a label that tells what comes out of it. */
const withReport = (editor: object, ...more: object[]) => ({
  scriptClass: "zorvquib.Box",
  children: [
    { alias: "editor", cssText: FRAME, ...editor },
    ...more,
    { scriptClass: "zorvquib.Label", alias: "told", cssText: "padding:0.5rem 0" },
  ],
});

export const formulas: Section[] = [
  {
    title: "Formulas",
    width: 320,
    samples: {
      "A metric": withReport({
        scriptClass: "zorvquib.ME.MetricEditBox",
        onRender(this: any) {
          // The example is put in only when the box is empty, so a formula that is already there
          // survives rendering.
          if (!this.inputBox.items.length) this.inputBox.set("items", typed("Sum(Population) / 1000"));
        },
        validateFunc(this: any) {
          const { MetricDataService, AttributeEditBox } = zorvquib.ME;
          const tokenStreamXML = AttributeEditBox.getTokenStreamXML({ items: this.inputBox.items });
          // The reply is handed on together with the XML that was sent, so handleValidation knows
          // which input the tokens belong to. The label is written later, in postHandleValidation.
          MetricDataService.validateMetric(
            { tokenStreamXML },
            { success: ({ tks }: any) => this.handleValidation(tks, tokenStreamXML) },
          );
        },
        continueValidataion(this: any) {
          this.validateFunc();
        },
        postHandleValidation(this: any, { items, rjed }: any) {
          // A rejected formula clears the label, so that no earlier reading stays beside it.
          this.parent.told.set("text", rjed ? "" : `Understood: ${textOf(items)}`);
        },
      }),
      "A derived attribute with two forms": withReport(
        {
          scriptClass: "zorvquib.ME.AttributeEditBox",
          forms: [
            { n: "ID", ftk: typed("Country@ID"), vs: 1, is: "" },
            { n: "DESC", ftk: typed("Max(Year"), vs: 1, is: "" },
          ],
        },
        {
          scriptClass: "zorvquib.Button",
          cssClass: "zorvquib-WebButton",
          text: "Save all forms",
          onclick(this: any) {
            const { editor, told } = this.parent;
            // The callback gets the forms on success and undefined otherwise. Two forms are told
            // as "ID: … ; DESC: …", each with its tokens joined by spaces.
            editor.validateAllForms((forms: any[] | undefined) =>
              told.set("text", forms ? forms.map(({ n, ftk }) => `${n}: ${textOf(ftk)}`).join("; ") : "Not saved"),
            );
          },
        },
      ),
    },
  },
];
