/** Base64 coding of texts by way of UTF-8, and the encoded words in which the server sends messages in headers. */
import { publish } from "../root";

const ALPHABET = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
/** Character code → its six bits. */
const BITS: number[] = [];
for (let n = 0; n < ALPHABET.length; n++) BITS[ALPHABET.charCodeAt(n)] = n;

/** The UTF-8 bytes of one code unit, as characters. Each half of a surrogate pair is coded on its own. */
function toBytes(char: string): string {
  const code = char.charCodeAt(0);
  const last = 128 + (code & 63);
  if (code < 2048) return String.fromCharCode(192 + (code >> 6), last);
  return String.fromCharCode(224 + (code >> 12), 128 + ((code >> 6) & 63), last);
}

function fromBytes(bytes: readonly number[]): string {
  let text = "";
  let at = 0;
  const next = () => (bytes[at++] ?? 0) & 63;
  while (at < bytes.length) {
    const byte = bytes[at++]!;
    if (byte < 128) text += String.fromCharCode(byte);
    else if (byte >= 240) {
      const code = ((byte & 7) << 18) | (next() << 12) | (next() << 6) | next();
      text += code > 0x10ffff ? "\uFFFD" : String.fromCodePoint(code);
    } else if (byte >= 192 && byte < 224) text += String.fromCharCode(((byte & 31) << 6) | next());
    else text += String.fromCharCode(((byte & 15) << 12) | (next() << 6) | next());
  }
  return text;
}

export const base64 = publish("zorvquib.base64", {
  /** Line ends become single line feeds. */
  encode(text: string): string {
    return btoa(text.replace(/\r\n/g, "\n").replace(/[\x80-\uFFFF]/g, toBytes));
  },

  /** Passes over characters that don't belong to base64. A text without its pads gives zero characters at the end. */
  decode(text: string): string {
    const digits = text.replace(/[^A-Za-z0-9+/=]/g, "");
    const bitsAt = (at: number) => BITS[digits.charCodeAt(at)] ?? 0;
    const bytes: number[] = [];
    for (let n = 0; n < digits.length; n += 4) {
      const group = (bitsAt(n) << 18) | (bitsAt(n + 1) << 12) | (bitsAt(n + 2) << 6) | bitsAt(n + 3);
      bytes.push(group >> 16);
      if (digits[n + 2] !== "=") bytes.push((group >> 8) & 255);
      if (digits[n + 3] !== "=") bytes.push(group & 255);
    }
    return fromBytes(bytes);
  },

  /** The text of a header that begins with an encoded word; other texts are returned as they are. */
  decodeHttpHeader<T extends string | null | undefined>(text: T): T | string {
    if (!text?.startsWith("=?UTF-8?B?")) return text;
    return Array.from(text.matchAll(/=\?UTF-8\?B\?(.+?)\?=/gs), ([, payload]) => base64.decode(payload!)).join("");
  },
});
