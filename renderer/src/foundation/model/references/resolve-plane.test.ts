/*
 * Checks which state of a plane wins when a reference is resolved: the one found in the
 * evaluation, or the one remembered in the reference. The remembered and evaluated planes differ
 * in position, and mostly in normal, so each result shows where it came from. Faces are looked up
 * by body and key, construction planes by the id of their step.
 */
import { describe, expect, it } from "vitest";

import type { Datum } from "../evaluation/datum.ts";

import type { FaceRef } from "./face-and-edge-refs.ts";
import { principalPlaneFrame } from "./plane-frame.ts";
import type { PlaneRef } from "./plane-refs.ts";
import { planeFrameOf, planePointNormal, type EvaluatedPlanes } from "./resolve-plane.ts";

/**
 * The remembered state: facing up at a height of 10.
 */
const face: FaceRef = {
  bodyId: "body:a",
  key: "top",
  signature: { surface: "plane", normal: [0, 0, 1], centroid: [1, 1, 10], area: 4, adjacentFaces: 4 },
};
const onFace: PlaneRef = { kind: "face", face };

describe("the plane of a face", () => {
  // This face had the key "top" before and has it now as an alias, whereas `later` bears it as its
  // present key.
  const moved = { key: "newTop", aliases: ["top"], normal: [0, 0, -1], centroid: [2, 2, 20] } as const;
  const later = { key: "top", aliases: [], normal: [1, 0, 0], centroid: [5, 5, 5] } as const;

  it("follows the first face that has or had the key", () => {
    // Both faces match "top". The order in the list decides, so an alias in an earlier face wins
    // over a present key in a later one.
    const evaluation: EvaluatedPlanes = { bodies: [{ id: "body:a", faces: [moved, later] }] };
    expect(planePointNormal(onFace, evaluation)).toEqual({ point: [2, 2, 20], normal: [0, 0, -1] });
    // The frame's origin is not the centroid [2, 2, 20]: a plane across Z keeps only the height,
    // 20. The normal stays downward.
    expect(planeFrameOf(onFace, evaluation)).toMatchObject({ origin: [0, 0, 20], normal: [0, 0, -1] });
  });

  it.each<[string, EvaluatedPlanes | undefined]>([
    ["there is no evaluation", undefined],
    ["its body is gone", { bodies: [{ id: "body:b", faces: [moved] }] }],
    ["its body lost it", { bodies: [{ id: "body:a", faces: [{ ...moved, aliases: [] }] }] }],
  ])("is the remembered one while %s", (_reason, evaluation) => {
    // In the last case the body is found, but "newTop" without its alias no longer matches, so
    // both point and normal come from the signature.
    expect(planePointNormal(onFace, evaluation)).toEqual({ point: [1, 1, 10], normal: [0, 0, 1] });
  });

  it("is none for a curved face", () => {
    // A null normal marks the face as not flat. Without an evaluation nothing can replace it.
    const curved: PlaneRef = { kind: "face", face: { ...face, signature: { ...face.signature, normal: null } } };
    expect(planeFrameOf(curved)).toBeUndefined();
    expect(planePointNormal(curved)).toBeUndefined();
  });
});

it("prefers the evaluated construction plane to the copy, but no axis of the same step", () => {
  // The copy lies at 1 and the datum at 2, which tells them apart.
  const ref: PlaneRef = { kind: "construction", featureId: "p", frame: principalPlaneFrame("XY", 1) };
  const datum: Datum = {
    featureId: "p",
    kind: "plane",
    frame: principalPlaneFrame("XY", 2),
    center: [3, 3, 2],
    size: 10,
  };
  expect(planeFrameOf(ref, { bodies: [], datums: [datum] })).toEqual(datum.frame);
  // The point is the centre of the drawn plane, not the origin [0, 0, 2] of its frame.
  expect(planePointNormal(ref, { bodies: [], datums: [datum] })).toEqual({ point: [3, 3, 2], normal: [0, 0, 1] });
  // The id still matches here, so `kind` alone rules the datum out.
  const axis: EvaluatedPlanes = { bodies: [], datums: [{ ...datum, kind: "axis" }] };
  expect(planeFrameOf(ref, axis)).toEqual(ref.frame);
  expect(planePointNormal(ref, axis)).toEqual({ point: [0, 0, 1], normal: [0, 0, 1] });
});
