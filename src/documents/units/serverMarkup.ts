/** Markup and scripts that document authors put on the server. Running them is what their units are for. */

/** What a plain text area shows of the text: its character references as characters, so that markup becomes live. */
export function decodeMarkup(text: unknown): string {
  const area = document.createElement("textarea");
  // The markup may hold text areas of its own.
  area.innerHTML = String(text ?? "").replace(/<(?=\/textarea)/gi, "&lt;");
  return area.value;
}

/** Stands before the markup, which may begin with a script: an element without a text in front of it would be lost. */
export const LEAD = `<div style="display:none">&nbsp;</div>`;

function attempt(run: () => void): void {
  try {
    run();
  } catch (error) {
    console.error(error);
  }
}

/** Runs the scripts inside the element, each on its own. What they declare is the page's, for handlers in the markup. */
export function runScripts(node: Element): void {
  for (const { textContent } of node.querySelectorAll("script")) {
    // biome-ignore lint/security/noGlobalEval: only it declares functions where the markup's own handlers find them
    attempt(() => void globalThis.eval(textContent ?? ""));
  }
}

export const runScript = (text: string, receiver: object): void => attempt(() => new Function(text).call(receiver));
