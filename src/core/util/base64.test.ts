import { expect, test } from "vitest";
import { base64 } from "./base64";

test.each([
  ["abc", "YWJj"],
  ["é", "w6k="],
  ["a", "YQ=="],
  ["€", "4oKs"],
  ["", ""],
  ["\u{1F600}", "7aC97biA"],
])("%s is coded as %s and back", (text, coded) => {
  expect(base64.encode(text)).toBe(coded);
  expect(base64.decode(coded)).toBe(text);
});

test("decoding tolerates line breaks, missing pads and characters of four bytes", () => {
  expect(base64.decode("YW\r\nJj YQ==")).toBe("abca");
  expect(base64.decode("YQ")).toBe("a\0\0");
  expect(base64.decode("8J+YgCE=")).toBe("\u{1F600}!");
  expect(base64.decode("/////w==")).toHaveLength(1);
  expect(base64.encode("a\r\nb")).toBe(btoa("a\nb"));
});

test("encoded words of a header are joined", () => {
  expect(base64.decodeHttpHeader("=?UTF-8?B?YWJj?= =?UTF-8?B?ZGVm?= rest")).toBe("abcdef");
  const plain = "Failed =?UTF-8?B?YWJj?=";
  expect([base64.decodeHttpHeader(plain), base64.decodeHttpHeader(null)]).toEqual([plain, null]);
});
