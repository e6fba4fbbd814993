/*
 * Checks the answers about optional classes against the library as loaded, then against an object
 * that adds some classes to it.
 */
import { expect, it } from "vitest";

import { loadKernelLibrary } from "#test/support/kernel/kernel-library.ts";

import { formatCapabilitiesOf, hasOptionalClasses, nonUniformScaleProblem } from "./optional-classes.ts";

it("tells what the loaded library lacks, and uses it where it is there", async () => {
  const plain = await loadKernelLibrary();
  expect(formatCapabilitiesOf(plain)).toMatchObject({ stepRead: true, stepXcafRead: false, igesWrite: false });
  expect(nonUniformScaleProblem(plain)).toMatch(/^Scaling by different factors per axis needs/);

  const present = { BRepBuilderAPI_GTransform: {}, IGESControl_Writer: {}, VovarovadSurface: {}, VovarovadPlate: null };
  // The new object inherits from the loaded library, which stays unchanged. A class that is null
  // counts as missing, so "surfaces" is refused although one of its two classes is there.
  const richer = Object.assign(Object.create(plain), present);
  expect(formatCapabilitiesOf(richer)).toMatchObject({ igesRead: false, igesWrite: true });
  expect(nonUniformScaleProblem(richer)).toBeNull();
  expect(hasOptionalClasses(richer, "surfaces")).toBe(false);
});
