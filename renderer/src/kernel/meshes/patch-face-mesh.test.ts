/*
 * Builds a disc with two flutes, rounds it in two passes and checks the final mesh for its number
 * of triangles, for gaps and for the volume it encloses.
 */
import { expect, it } from "vitest";

import { vecCross, vecDot } from "#foundation/basics/math/vec3.ts";
import { triangleCount, triangleOf } from "#foundation/geometry/triangles/indexed-mesh.ts";
import { isClosedMesh } from "#foundation/geometry/triangles/is-closed-mesh.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { filletOrChamferWithHistory } from "#kernel/operations/fillet-chamfer.ts";
import { openBodyWorkshop } from "#test/support/kernel/kernel-bodies.ts";
import { solidMaker } from "#test/support/kernel/kernel-solids.ts";

it("meshes a fluted disc with rounded ridges and rim sparingly, closed and facing outwards", async () => {
  const workshop = await openBodyWorkshop();
  const { oc, topologyOf } = workshop;
  const { cut, cylinder } = solidMaker(oc);
  const rounded = (shape: TopoDS_Shape, radius: number, isChosen: (height: number) => boolean): TopoDS_Shape => {
    const { edges, edgeGeoms } = topologyOf(shape);
    // An edge without geometry gives NaN, which fails both comparisons used below, so it is left
    // sharp.
    const chosen = edges.filter((_, index) => isChosen(edgeGeoms[index]?.midpoint[2] ?? NaN));
    return filletOrChamferWithHistory(oc, "fillet", shape, chosen, radius).shape;
  };
  const fluted = cut(cylinder(18, 6), cylinder(3, 6, [0, 19, 0]), cylinder(3, 6, [0, -19, 0]));
  // The upright edges where the flutes meet the rim have their middle at half of the height of 6.
  // They go first, so that the second pass finds a top outline that already runs round them.
  const ridges = rounded(fluted, 1, (height) => height === 3);
  const disc = rounded(ridges, 0.5, (height) => height > 6 - 1e-6);
  const { mesh, volume } = workshop.results.resultOf(workshop.body("disc", disc), "final", new Map(), false).body;

  const triangles = Array.from({ length: triangleCount(mesh) }, (_, triangle) => triangleOf(mesh, triangle));
  // The library would leave 8000.
  expect(triangles.length).toBeLessThan(5500);
  expect(isClosedMesh(mesh)).toBe(true);
  // Signed volumes of tetrahedra from the origin add up to the body's only if the triangles face
  // outwards; inward ones would make the ratio negative. The ratio may be off by about 0.0016.
  expect(triangles.reduce((sum, [a, b, c]) => sum + vecDot(a, vecCross(b, c)) / 6, 0) / volume).toBeCloseTo(1, 2.5);
});
