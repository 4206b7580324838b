import { expect, test } from "vitest";
import { describe } from "./secrets";

test.each<[string, unknown, string]>([
  [
    "a login in both forms of its payload",
    { params: { userid: "ada", password: "s3" }, url: "https://x/t?a=1&wspwd=s3" },
    '{"params":{"userid":"ada","password":"•••"},"url":"https://x/t?a=1&wspwd=•••"}',
  ],
  ["an address alone", "https://x/t?newPassword=s3&userid=ada", "https://x/t?newPassword=•••&userid=ada"],
  [
    "JSON within JSON",
    '{"text":"{\\"ps\\":\\"s3\\",\\"lo\\":\\"ada\\"}"}',
    '{"text":"{\\"ps\\":\\"•••\\",\\"lo\\":\\"ada\\"}"}',
  ],
  [
    "a dialog for a password",
    { textType: "password", textValue: "s3", title: "PIN" },
    '{"textType":"password","textValue":"•••","title":"PIN"}',
  ],
  ["nothing secret", ["a=b, c", { passes: 3, ps: "" }, 4], '["a=b, c",{"passes":3,"ps":""},4]'],
])("hides passwords: %s", (_name, value, shown) => {
  expect(describe(value)).toBe(shown);
  if (typeof value === "object") expect(describe(JSON.stringify(value))).toBe(shown);
});
