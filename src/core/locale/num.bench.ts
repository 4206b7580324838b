import { bench, describe } from "vitest";
import { num } from "./num";

const values = Array.from({ length: 100_000 }, (_, n) => (n * 7919.37) / 13 - 10_000_000);

function race(name: string, options: Intl.NumberFormatOptions, ours: (value: number) => unknown) {
  describe(`writing 100,000 ${name}`, () => {
    const intl = new Intl.NumberFormat("en-US", options);
    bench("a reused Intl.NumberFormat", () => {
      for (const value of values) intl.format(value);
    });
    bench("num", () => {
      for (const value of values) ours(value);
    });
  });
}

race("plain numbers", { useGrouping: false, maximumFractionDigits: 20 }, num.toLocaleString);
race("whole numbers", { maximumFractionDigits: 0 }, (value) => num.formatByMask("#,##0", value));
race("amounts", { style: "currency", currency: "USD", currencySign: "accounting" }, (value) =>
  num.formatByMask('"$"#,##0.00;("$"#,##0.00)', value),
);
race("percentages", { style: "percent", maximumFractionDigits: 2 }, (value) => num.formatByMask("0.##%", value));
