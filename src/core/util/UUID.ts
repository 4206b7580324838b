/** Random identifiers of 32 hexadecimal digits. */
import { now, publish } from "../root";

const HEX = Array.from({ length: 256 }, (_, byte) => byte.toString(16).toUpperCase().padStart(2, "0"));

function randomWords(): Uint32Array<ArrayBuffer> {
  const words = new Uint32Array(4);
  const { crypto } = globalThis as { crypto?: Crypto };
  if (crypto) return crypto.getRandomValues(words);
  return words.map(() => Math.abs(Math.floor(Math.random() * 2 ** 31) ^ now()));
}

export const UUID = publish("zorvquib.UUID", {
  EMPTY: "0".repeat(32),

  create(): string {
    const bytes = new Uint8Array(randomWords().buffer);
    // The marks of a random identifier: version 4 and its variant.
    bytes[6] = (bytes[6]! & 15) | 64;
    bytes[8] = (bytes[8]! & 63) | 128;
    let text = "";
    for (const byte of bytes) text += HEX[byte];
    return text;
  },

  /** Letters beyond F pass too. */
  isUUID: (value: unknown): boolean => !!value && /^[A-Za-z0-9]{32}$/.test(String(value)),
});
