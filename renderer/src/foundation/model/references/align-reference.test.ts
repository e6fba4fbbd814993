/*
 * Checks which body or sketch a reference moves with, and that planes and axes of the world have
 * no owner. The face and the edge lie on different bodies, so an owner taken from the wrong one
 * would show.
 */
import { expect, it } from "vitest";

import { referenceOwner, type AlignReference } from "./align-reference.ts";
import type { EdgeRef, FaceRef } from "./face-and-edge-refs.ts";

/**
 * The owner is read from `bodyId` alone, so the signature only has to fit the type.
 */
const face: FaceRef = {
  bodyId: "body:a",
  key: "top",
  signature: { surface: "plane", normal: null, centroid: [0, 0, 0], area: 1, adjacentFaces: 4 },
};
const edge: EdgeRef = {
  bodyId: "body:b",
  key: "a|b",
  signature: { curve: "line", midpoint: [0, 0, 0], length: 1, direction: null },
};

it.each<[reference: AlignReference, owner: string | undefined]>([
  [{ kind: "face", face }, "body body:a"],
  [{ kind: "plane", plane: { kind: "face", face } }, "body body:a"],
  [{ kind: "axis", axis: { kind: "edge", edge } }, "body body:b"],
  [{ kind: "axis", axis: { kind: "sketchLine", featureId: "s", entityId: "l" } }, "sketch s"],
  [{ kind: "sketch", featureId: "s" }, "sketch s"],
  [{ kind: "plane", plane: { kind: "plane", plane: "XY", offset: 0 } }, undefined],
  [{ kind: "axis", axis: { kind: "world", axis: "X" } }, undefined],
])("moves %j with its owner", (reference, owner) => {
  const found = referenceOwner(reference);
  // Without an owner `&&` passes undefined on, as the last two rows expect.
  expect(found && `${found.kind} ${found.id}`).toBe(owner);
});
