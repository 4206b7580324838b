import { describe, expect, it, vi } from "vitest";
import { zorvquib } from "../root";
import { Serializer } from "./Serializer";
import { StringBuffer } from "./StringBuffer";
import { _XMLNode, XMLBuilder } from "./xml";

describe("XMLBuilder", () => {
  it("writes the form that the server reads", () => {
    const builder = new XMLBuilder().addChild("rsl").addAttribute("lcl", 1033).addAttribute("none", null);
    builder.addChild("pa").addAttribute("tp", "<8").addAttribute("n", `<"&'>`).addAttribute("on", false).closeElement();
    builder
      .appendNode(new _XMLNode({ nodeName: "raw" }).addRawXML("<i/>"))
      .addText("a<")
      .addText(0)
      .closeElement();
    expect(builder.toString()).toBe(
      `<rsl lcl="1033" ><pa tp="<8" n="&lt;&quot;&amp;'&gt;" on="false" ></pa><raw >a&lt;0<i/></raw></rsl>`,
    );
  });

  it("says when there is no current element, and can still be read", () => {
    const alert = vi.spyOn(zorvquib, "alert").mockImplementation(() => {});
    const builder = new XMLBuilder().addText("lost");
    expect([builder.toString(), alert.mock.calls]).toEqual(["", [["no root node"]]]);
    builder.addChild("a").closeElement().addAttribute("b", 1).addRawXML("c");
    expect([builder.toString(), alert.mock.calls.length]).toEqual(["<a ></a>", 3]);
  });
});

it("StringBuffer joins its parts", () => {
  const buffer = new StringBuffer();
  expect([`${buffer}`, `${buffer.append("a").append(null).append("b")}`, buffer.toString(","), buffer.len]).toEqual([
    "",
    "ab",
    "a,,b",
    2,
  ]);
  buffer.reset();
  expect([`${buffer}`, buffer.len]).toEqual(["", -1]);
});

it("Serializer escapes what separates values", () => {
  for (const [values, text] of [
    [["a.b", 1, true, false, null], "a*.b.1.1.0.null"],
    [["*-_<"], "***-*_*<"],
    [[], ""],
    [null, ""],
  ] as const) {
    expect(Serializer.serializeValues(values)).toBe(text);
  }
  const group: unknown[] = [["a", "b"], ["c"], ["d.e"]];
  expect(Serializer.serializeValueGroup(group)).toBe("-a*.b.c.d***.e_");
  expect(group).toEqual(["a.b", "c", "d*.e"]);
});
