/** These are texts, whatever they look like. */
const TEXTS = new Set(["Name", "SC", "Text"]);

function readText(text: string): unknown {
  if (text === "true" || text === "false") return text === "true";
  return text.trim() && !Number.isNaN(Number(text)) ? Number(text) : text;
}

/**
 * Some servers write the numbers of drawings and touched areas, and their flags, as texts. The list or record itself gets
 * what they stand for.
 */
export function readNumbers<T>(list: T): T {
  const members = list as Record<string, unknown>;
  for (const name in members) {
    const value = members[name];
    if (typeof value === "object") readNumbers(value);
    else if (typeof value === "string" && !TEXTS.has(name)) members[name] = readText(value);
  }
  return list;
}
