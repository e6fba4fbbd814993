/*
 * Checks that the direct edit kinds refuse damaged fields with a clear message, and that Replace
 * Face reports just the format capabilities it uses. The refusal cases share one step that has the
 * fields of all the kinds tested, and each case damages one field of it.
 */
import { expect, it } from "vitest";

import type { FeatureKindDefinition } from "../../document/feature-kinds.ts";
import { FEATURE_CONTEXT } from "../../document/validation-contexts.ts";

import { moveFaceKind } from "./move-face.ts";
import { offsetFaceKind } from "./offset-face.ts";
import { replaceFaceKind } from "./replace-face.ts";

const signature = { surface: "plane", normal: [0, 0, 1], centroid: [0, 0, 0], area: 4, adjacentFaces: 4 } as const;
const face = { bodyId: "body:a", key: "f", signature };
/**
 * Holds face, faces and target together, so that a single record suits each kind; validators don't
 * mind fields they don't know.
 */
const step = { id: "f1", name: "Step", suppressed: false, face, faces: [face], target: face };

it.each<[FeatureKindDefinition, object, string]>([
  [offsetFaceKind, { mode: "Total" }, "mode: expected one of offset, radius, diameter, total"],
  [offsetFaceKind, { distance: "2" }, "distance: expected a number"],
  [offsetFaceKind, { faces: [] }, "faces: expected a non-empty array"],
  [moveFaceKind, { rotation: null }, "rotation: expected an object"],
  [moveFaceKind, { rotation: { point: [0, 0, 0], axis: [1, 0], angle: 120 } }, "rotation.axis: expected a Vec3"],
  [replaceFaceKind, { follow: 1 }, "follow: expected a boolean"],
])("refuses a stored step: %#", (definition, fields, message) => {
  const valid = { ...step, kind: definition.kind, distance: 0, vector: [0, 0, 1] };
  // Throws and fails the test if the step is refused even before a field is damaged.
  definition.validate(valid, "features[0]", FEATURE_CONTEXT);
  // Given a string, toThrow looks for it within the message, so the cases can leave out the path
  // of the step.
  expect(() => definition.validate({ ...valid, ...fields }, "features[0]", FEATURE_CONTEXT)).toThrow(message);
});

it("asks readers only for the options of Replace Face that are on", () => {
  const used = replaceFaceKind.formatCapabilities?.filter((capability) =>
    capability.usedBy({ ...step, kind: "replaceFace", flip: false, follow: true }),
  );
  expect(used?.map(({ id }) => id)).toEqual(["replaceFace.follow"]);
});
