import { expect, test, vi } from "vitest";
import { UUID } from "./UUID";

test("identifiers are random ones of version 4, also without the platform's random source", () => {
  const made = Array.from({ length: 50 }, UUID.create);
  vi.stubGlobal("crypto", undefined);
  made.push(...Array.from({ length: 50 }, UUID.create));
  expect(new Set(made).size).toBe(100);
  for (const id of made) expect(id).toMatch(/^[0-9A-F]{12}4[0-9A-F]{3}[89AB][0-9A-F]{15}$/);
});

test("the bytes are written in the order of the random words, lowest first", () => {
  vi.stubGlobal("crypto", {
    getRandomValues(words: Uint32Array) {
      words.set([0x04030201, 0xf8f70605, 0xfcfbfaf9, 1]);
      return words;
    },
  });
  expect(UUID.create()).toBe("01020304050647F8B9FAFBFC01000000");
});

test("isUUID", () => {
  const values = [UUID.create(), UUID.EMPTY, "Z".repeat(32), `${"a".repeat(31)}-`, "a".repeat(33), "", null];
  expect(values.map(UUID.isUUID)).toEqual([true, true, true, false, false, false, false]);
});
