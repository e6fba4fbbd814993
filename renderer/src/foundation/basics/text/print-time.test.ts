import { expect, it } from "vitest";

import { formatPrintTime } from "./print-time.ts";

// 59.6 is rounded to 60 whole seconds before it is split, hence "1 m".
it("writes the two largest units of a print time", () => {
  expect([59, 59.6, 3600, 6150, 90_000].map(formatPrintTime)).toEqual([
    "59 s",
    "1 m",
    "1 h 0 m",
    "1 h 42 m",
    "1 d 1 h",
  ]);
});
