/*
 * Checks that lengths alone follow the user's unit: 25.4 mm becomes 1 inch, while angles and
 * counts stay.
 */
import { expect, it } from "vitest";

import { spokenValue, valueText } from "./value-text.ts";

it("shows lengths in the user's unit, and nothing else", () => {
  expect(valueText(25.4, "mm", "in")).toBe("1 in");
  expect(valueText(12.5, "deg", "in")).toBe("12.5°");
  expect(valueText(3, "count", "in")).toBe("3");
  expect(spokenValue(25.4, "mm", "in")).toBe("1 inches");
});
