/*
 * Checks the names that itemsEntries gives to copied sketches and datums, whose ids belong to no
 * step.
 */
import { expect, it } from "vitest";

import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";
import { principalPlaneFrame } from "#foundation/model/references/plane-frame.ts";
import { rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";

import { itemsEntries } from "./items-entries.ts";

it("names sketches, planes and axes that a step has copied after that step", () => {
  const frame = principalPlaneFrame("XY", 0);
  // The word in the name comes from the kind, not from "datum" in the id: index 0 of step Row
  // gives "Row axis 1".
  const datum = { featureId: "row:datum:0", kind: "axis", frame, center: frame.origin, size: 10 } as const;
  // "base" is a step and lends its own name, while "row:sketch:2" falls back to its step and 2 +
  // 1: "Row sketch 3".
  const sketches = ["base", "row:sketch:2"].map((featureId) => ({ featureId, frame, profiles: [], curves: [] }));
  const base = sketchStep("base", rectangle([0, 0], 5, 5));
  const features = [
    { ...base, name: "Outline" },
    { ...base, id: "row", name: "Row" },
  ];
  const evaluation = { ...EMPTY_EVALUATION, sketches, datums: [datum] };
  const names = itemsEntries({ evaluation, features, referenceMeshes: [] }, { names: {} }).map(({ name }) => name);
  expect(names).toEqual(["Outline", "Row sketch 3", "Row axis 1"]);
});
