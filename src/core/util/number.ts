/** The whole number with which a text begins, or no number. */
export const toInteger = (value: unknown): number => Number.parseInt(String(value), 10);

/** The value, or the end of the range beyond which it lies. */
export const clamp = (value: number, least: number, most: number): number => Math.max(least, Math.min(most, value));
