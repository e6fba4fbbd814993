/*
 * Checks that moving or flipping face records by calculation gives what the library would measure
 * on the moved faces. One sample solid is built, described in place and described again after the
 * library has moved it; the records of the first description, moved by the functions under test,
 * must match the second. The same sample shows that identities tell its faces apart.
 */
import { beforeAll, expect, it } from "vitest";

import { composePlacements, type PlacementStep } from "#foundation/geometry/placement.ts";
import type { Oc } from "#kernel/library/oc.ts";
import { edgesOf, facesOf } from "#kernel/library/shapes.ts";
import { filletOrChamferWithHistory } from "#kernel/operations/fillet-chamfer.ts";
import type { FaceGeometry } from "#kernel/topology/face-record.ts";
import { loadKernelLibrary } from "#test/support/kernel/kernel-library.ts";
import { solidMaker } from "#test/support/kernel/kernel-solids.ts";
import { rounded } from "#test/support/values/rounded.ts";

import { describeFace } from "./describe-face.ts";
import { sameFaceIdentity } from "./face-identity.ts";
import { flipFaceRecord, transformFaceRecord, translateFaceRecord } from "./move-face-records.ts";

/**
 * Set before the first test runs, so the sample can be built only inside tests.
 */
let oc: Oc;
beforeAll(async () => {
  oc = await loadKernelLibrary();
});

/** Planes, a shaft, a bore, a ball's hollow and rounded edges. */
function describeSample(placement = composePlacements([])): readonly FaceGeometry[] {
  const make = solidMaker(oc);
  const turned = make.fuse(make.cylinder(12, 8), make.cylinder(6, 20));
  // Takes the circular edges alone: a cylinder's seam is a straight line and would not be rounded.
  const rims = edgesOf(oc, turned).filter((edge) => new oc.BRepAdaptor_Curve(edge).GetType() === "GeomAbs_Circle");
  const blended = filletOrChamferWithHistory(oc, "fillet", turned, rims, 1).shape;
  const bored = make.cut(blended, make.cylinder(2, 30, [9, 0, -5]), make.ball(3, [0, 0, 20]));
  const { m, t } = placement;
  const matrix = new oc.gp_Trsf();
  // The library wants three rows of four numbers, each row of the matrix followed by its part of
  // the shift.
  matrix.SetValues(m[0], m[1], m[2], t[0], m[3], m[4], m[5], t[1], m[6], m[7], m[8], t[2]);
  const moved = new oc.BRepBuilderAPI_Transform(bored, matrix, true, false).Shape();
  return facesOf(oc, moved).map((face) => describeFace(oc, face));
}

/**
 * The axis is parallel to no coordinate axis, so that mixed-up components would show.
 */
const TURN: PlacementStep = { kind: "rotate", point: [1, 2, 3], axis: [1, 1, 0.5], angle: 1.1 };
const SHIFT = { kind: "translate", vector: [5, -7, 11] } as const;
const MIRROR: PlacementStep = { kind: "mirror", point: [3, 0, 0], normal: [1, 2, 0] };

it.each([
  ["shifted", [SHIFT]],
  ["turned and shifted", [TURN, SHIFT]],
  ["mirrored and turned", [MIRROR, TURN]],
])("knows what the faces of a %s body look like without asking the library", (_case, steps) => {
  const placement = composePlacements(steps);
  const before = describeSample();
  // Makes sure that the sample still has each kind of surface; otherwise the comparisons below
  // could pass without testing one.
  expect(new Set(before.map(({ surface }) => surface))).toEqual(new Set(["plane", "cylinder", "torus", "sphere"]));
  const after = rounded(describeSample(placement));
  // Compares by index, which needs the library to list the moved faces in their old order.
  expect(rounded(before.map((face) => transformFaceRecord(face, placement)))).toEqual(after);
  // The shortcut for pure shifts is held against the library too, with the same vector in each
  // case.
  const shifted = before.map((face) => translateFaceRecord(face, SHIFT.vector));
  expect(rounded(shifted)).toEqual(rounded(describeSample(composePlacements([SHIFT]))));
});

it("tells each face from all others, and planes and cylinders from their other sides", () => {
  const faces = describeSample();
  // Each face finds itself, so a count of 1 means that no other has its identity.
  const twins = faces.map(({ id }) => faces.filter((other) => sameFaceIdentity(other.id, id)).length);
  expect(new Set(twins)).toEqual(new Set([1]));
  // A torus or sphere has no side in its identity, so flipping leaves it equal.
  const sided = faces.filter((face) => !sameFaceIdentity(flipFaceRecord(face).id, face.id));
  expect(new Set(sided.map(({ surface }) => surface))).toEqual(new Set(["plane", "cylinder"]));
});
