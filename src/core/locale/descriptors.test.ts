import { expect, test, vi } from "vitest";
import { zorvquib } from "../root";
import { desc, descP, localeText, populateDescriptors, requiresDescs } from "./descriptors";

/** Answers every request with the text and keeps what was asked. */
function serve(answer: string) {
  const asked: { address: string; keys: string | null; prefix: string | null }[] = [];
  class Request {
    address = "";
    status = 200;
    responseText = answer;
    open(_method: string, address: string) {
      this.address = address;
    }
    setRequestHeader() {}
    send(body: string) {
      const params = new URLSearchParams(body);
      asked.push({ address: this.address, keys: params.get("keys"), prefix: params.get("prefix") });
    }
  }
  vi.stubGlobal("XMLHttpRequest", Request);
  return asked;
}

test("on the phone a text without entry is the caller's, until an entry comes", () => {
  const asked = serve("");
  vi.stubGlobal("zorvConfig", { onMobileDevice: true });
  expect(desc(70521, "Greater than")).toBe("Greater than");
  expect(desc("70521", "More than")).toBe("More than");
  expect(desc(70522, "")).toBe("No string descriptor found for descID=70522");
  expect(desc(undefined, "Free text")).toBe("Free text");
  expect(asked).toEqual([]);
  populateDescriptors([{ key: "zorvWeb.70521", v: "Größer als" }]);
  expect(desc(70521, "Greater than")).toBe("Größer als");
  // The page of the phone hands over a map in place of the list.
  expect(() => populateDescriptors({} as any)).not.toThrow();
});

test("elsewhere one request fetches the texts that are missing", () => {
  const asked = serve(`{"descriptors":[{"key":"zorvWeb.71001","v":"Aujourd\\'hui"}]}`);
  vi.stubGlobal("zorvConfig", { taskURL: "tasks" });
  populateDescriptors([{ key: "zorvWeb.71000", v: "Hier" }]);
  requiresDescs(71000, 71001, 71002);
  expect(asked).toEqual([{ address: "tasks", keys: "71001,71002", prefix: "zorvWeb." }]);
  expect([desc(71000), desc(71001, "Today")]).toEqual(["Hier", "Aujourd'hui"]);
  expect(asked).toHaveLength(1);
  expect([desc(71002, "Tomorrow"), desc(71002, "The day after")]).toEqual(["[Tomorrow]", "[Tomorrow]"]);
  expect(asked).toHaveLength(2);
  expect([desc(undefined, "Free text"), desc("constructor", "No member")]).toEqual(["[Free text]", "[No member]"]);
});

test("an answer that holds no texts leaves the caller's", () => {
  const asked = serve("<html>Service unavailable</html>");
  expect(descP("plugin.", 5, "Five")).toBe("*Five*");
  expect(descP("plugin.", 5, "Six")).toBe("*Five*");
  expect(asked).toEqual([{ address: "taskProc", keys: "5", prefix: "plugin." }]);
});

test("the page's texts are read once, when the module loads", async () => {
  const config = { onMobileDevice: true, zorvDescs: { descriptors: [{ key: "zorvWeb.72000", v: "Bonjour" }] } };
  vi.stubGlobal("zorvConfig", config);
  const again = new URL("./descriptors.ts?again", import.meta.url).href;
  await import(/* @vite-ignore */ again);
  expect(desc(72000, "Hello")).toBe("Bonjour");
  expect(config.zorvDescs).toBeNull();
});

test("texts with a key come from the phone app where there is one", () => {
  expect(localeText("EDIT", 73000, "Edit")).toBe("[Edit]");
  zorvquib.global.getLocaleString = (key: string, text: string) => `${key}: ${text}`;
  expect(localeText("EDIT", 73000, "Edit")).toBe("EDIT: Edit");
  delete zorvquib.global.getLocaleString;
});
