import { expect, it } from "vitest";
import { Submissions } from "./Submissions";

it("what the server has got since shows in place of what was submitted without a network", () => {
  const submissions = new Submissions();
  const bolts = { r: "1", v: { v: "2", dv: "2" } };
  const nails = { r: "5", v: { v: "6", dv: "6" } };
  submissions.add(new Map(Object.entries({ bolts, nails })));
  submissions.replace(new Map([["bolts", { r: "2", v: { v: "3", dv: "3" } }]]));
  expect(["bolts", "nails"].map((name) => submissions.find(name))).toEqual([undefined, nails]);
});
