/*
 * Shows whole models with long, thin or winding faces and checks the mesh of each in three ways:
 * few triangles, the right volume, and no open side.
 */
import { expect, it } from "vitest";

import { vecCross, vecDot } from "#foundation/basics/math/vec3.ts";
import { triangleCount, triangleOf } from "#foundation/geometry/triangles/indexed-mesh.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import {
  disc,
  lofted,
  polyline,
  revolved,
  SLANTED,
  spline,
  square,
  swept,
  WORLD,
  xy,
} from "#test/support/kernel/profile-steps.ts";
import { primitiveStep, showModel } from "#test/support/kernel/shown-model.ts";

/**
 * The rim is about 19 round, and five times that is far below the seam of some 5000, so
 * needleMesherOf accepts it. A second radius of 0 makes one end a tip.
 */
const needle = (radius2: number) => [primitiveStep("f", "cone", { radius: 3, radius2, height: 5000 })];
const spring = (leftHanded: boolean) => revolved(WORLD, disc(1, 10), { helix: { pitch: 3, turns: 2.5, leftHanded } });

it.each<[string, readonly FeatureRecord[], mostTriangles: number]>([
  ["a spring", spring(false), 40_000],
  ["a left-handed spring", spring(true), 40_000],
  ["a blunt needle", needle(1), 1000],
  ["a pointed needle", needle(0), 1000],
  [
    "a lofted needle",
    lofted(WORLD, [
      [disc(30), xy()],
      [disc(10), xy(2000)],
    ]),
    1000,
  ],
  [
    "a bent pipe with a hole in its side",
    [
      ...swept(WORLD, disc(10), spline([0, 0], [5, 30], [30, 55], [60, 60])),
      primitiveStep("hole", "cylinder", {
        center: [12, 39, 0],
        radius: 6,
        height: 30,
        operation: "cut",
        targetBodyId: "body:f",
      }),
    ],
    20_000,
  ],
  ["a twisted bar", swept(SLANTED, square(4), polyline([0, 0], [0, 100]), { twist: 3600 }), 100_000],
])("meshes %s sparingly, closed and facing outwards", { timeout: 120_000 }, async (_name, steps, mostTriangles) => {
  const { mesh, volume } = (await showModel(...steps)).body("f");
  const triangles = Array.from({ length: triangleCount(mesh) }, (_, triangle) => triangleOf(mesh, triangle));
  expect(triangles.length).toBeLessThan(mostTriangles);
  // Sums the signed volumes of tetrahedra from the origin to each triangle. Triangles facing
  // inwards would bring the ratio near -1; a precision of 1.7 allows about one percent.
  expect(triangles.reduce((sum, [a, b, c]) => sum + vecDot(a, vecCross(b, c)) / 6, 0) / volume).toBeCloseTo(1, 1.7);
  const sides = new Set(
    triangles.flatMap(([a, b, c]) => [`${a.join()} ${b.join()}`, `${b.join()} ${c.join()}`, `${c.join()} ${a.join()}`]),
  );
  // Neighbours that face the same way run along their common side in opposite directions, so each
  // side needs its reverse. Corners are compared as text, hence even a rounding between two faces
  // shows up as a gap.
  expect([...sides].filter((side) => !sides.has(side.split(" ").toReversed().join(" ")))).toEqual([]);
});
