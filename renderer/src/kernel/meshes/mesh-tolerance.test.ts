/*
 * Pins the linear tolerance for both qualities, at the limits and around a step between powers of
 * two.
 */
import { expect, it } from "vitest";

import { meshTolerance, TESSELLATION_QUALITY } from "./mesh-tolerance.ts";

it.each([
  { diagonal: 0.5, final: 0.005, preview: 0.02 },
  { diagonal: 100, final: 0.03125, preview: 0.125 },
  { diagonal: 124, final: 0.03125, preview: 0.125 },
  { diagonal: 126, final: 0.0625, preview: 0.25 },
  { diagonal: 5000, final: 0.125, preview: 0.5 },
  // Nothing to mesh, but nothing that fails either.
  { diagonal: Infinity, final: 0.125, preview: 0.5 },
])("a body of $diagonal mm is meshed to $final mm, or $preview mm", ({ diagonal, final, preview }) => {
  // For 124 the share is 0.062, just under 0.0625, so it falls to 0.03125; 126 gives 0.063 and
  // stays at 0.0625.
  expect(meshTolerance(diagonal, TESSELLATION_QUALITY.final).linear).toBe(final);
  expect(meshTolerance(diagonal, TESSELLATION_QUALITY.preview).linear).toBe(preview);
});
