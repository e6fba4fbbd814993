/*
 * Checks that the extension alone picks the closed format, and how the message is put together.
 */
import { expect, it, test } from "vitest";

import { closedFormatFor, closedFormatMessage } from "./closed-formats.ts";

// Case doesn't matter, dots in a folder's name don't count behind either slash, and a bare "jt"
// has no extension.
test.each([
  ["Gear.v2.SLDPRT", "SolidWorks"],
  ["gear.step", undefined],
  ["/parts.jt/gear", undefined],
  ["C:\\parts.jt\\gear", undefined],
  ["jt", undefined],
])("takes %s for a file of %s", (fileName, label) => {
  expect(closedFormatFor(fileName)?.label).toBe(label);
});

it("says why a file can't be read, and what to do", () => {
  const format = { label: "Cube", extensions: ["cube"], why: "It is closed", workaround: "Export STEP" };
  expect(closedFormatMessage("a.cube", format)).toBe('"a.cube" is a Cube file. It is closed. Export STEP.');
});
