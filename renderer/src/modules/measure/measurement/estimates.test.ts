/*
 * Checks the values estimated from triangles, end to end through `buildMeasurement`. The context
 * has no `distance` function, so pairs that need a minimum distance fall back to the estimate. Two
 * crossing bars and a movable cube give gaps that can be worked out by hand.
 */
import { expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { ReferenceMesh } from "#foundation/model/reference-mesh/reference-mesh.ts";
import { boxBody } from "#test/support/view/box-body.ts";

import { buildMeasurement } from "./build-measurement.ts";
import type { MeasureRef } from "./measure-ref.ts";

/**
 * The first bar ends at z = 10 and the second starts at z = 11, so they pass 1 mm apart where they
 * cross, far from their corners.
 */
const bodies = [boxBody("along", [-50, -5, 0], [50, 5, 10]), boxBody("across", [-5, -50, 11], [5, 50, 21])];
const [along, across] = [
  { kind: "body", bodyId: "along" },
  { kind: "body", bodyId: "across" },
] as const;
const mesh = { kind: "mesh", meshId: "cube" } as const;

/** A cube of 10 mm, which may lack its top. */
function cubeAt(dz: number, triangles = 12): ReferenceMesh {
  const [min, max]: readonly [Vec3, Vec3] = [
    [0, 0, 0],
    [10, 10, 10],
  ];
  const arrays = boxBody("cube", min, max).mesh;
  // Each triangle takes three indices, so 10 triangles keep the first 30 and leave the cube open.
  // The shift is in the transform; `min` and `max` stay unmoved.
  const [indices, transform] = [arrays.indices.slice(0, 3 * triangles), { dx: 0, dy: 0, dz }];
  return { ...arrays, indices, id: "cube", name: "Cube", fileName: "", min, max, transform, hidden: false };
}

const valuesOf = (refs: readonly MeasureRef[], cube = cubeAt(100)) =>
  buildMeasurement(refs, { bodies, referenceMeshes: [cube] })?.values ?? [];

// The face lies at z = 0 and the other bar starts at 11, giving 11. The point is 3 mm past the bar
// in x and 4 mm in y, giving 5. The cube moved to z = 100 is 79 above the bar's top at 21.
it.each<[string, MeasureRef, MeasureRef, number]>([
  ["bars that cross", along, across, 1],
  ["edges that cross", { ...along, kind: "edge", edgeKey: "+y|+z" }, { ...across, kind: "edge", edgeKey: "+x|-z" }, 1],
  ["a face and a body", { ...along, kind: "face", faceKey: "-z" }, across, 11],
  ["a point and a body", { kind: "point", point: [53, 9, 5], label: "Point" }, along, 5],
  ["a body and a moved mesh", across, mesh, 79],
])("estimates the distance of %s", (_, a, b, distance) => {
  expect(valuesOf([a, b])[0]).toMatchObject({ value: expect.closeTo(distance, 6), approx: true });
});

it("marks whatever comes from the triangles of a mesh", () => {
  expect(valuesOf([across, mesh]).filter(({ approx }) => !approx)).toEqual([]);
  // Skips width and depth. The height carries no `approx` mark because it comes from the box,
  // unlike volume and mass.
  expect(valuesOf([mesh]).slice(2)).toEqual([
    { label: "Height (Z)", kind: "length", value: 10 },
    { label: "Volume", kind: "volume", value: 1000, approx: true },
    { label: "Mass (PLA, solid)", kind: "mass", value: 1.24, approx: true },
  ]);
});

it("gives an open mesh the same volume wherever it lies", () => {
  // The signed volume of an open surface can change with its distance from the origin, so a shift
  // of 100 mm would reveal such a dependence.
  expect(valuesOf([mesh], cubeAt(100, 10))).toEqual(valuesOf([mesh], cubeAt(0, 10)));
});
