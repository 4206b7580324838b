import { expect, it } from "vitest";
import { headersOf, listingOf } from "./session";

it("a grid without headers has its names, whatever the server writes in their place", () => {
  const names = [undefined, null, []].map((items) => {
    const headers = { items: [{ items }] };
    const data: any = { k: "G1", ghs: { rhs: headers, chs: headers } };
    return listingOf(data) + headersOf(data);
  });
  expect(new Set(names).size).toBe(1);
});
