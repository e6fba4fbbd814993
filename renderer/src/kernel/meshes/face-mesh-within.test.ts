/*
 * Checks the meshing of faces from their borders, first alone and then as part of whole bodies. A
 * cone is meshed within its border polylines and compared with its true area, and isFarOff has to
 * tell sound triangles from one that cuts through the inside. Two solids with delicate roundings
 * then have to export as closed meshes. Last, a free-form face loses its triangles, and
 * mendTornFaces has to fill it in, facing the way that the sign of the recorded area says.
 */
import { expect, it } from "vitest";

import { vecCross, vecDistance, vecDot, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { isClosedMesh } from "#foundation/geometry/triangles/is-closed-mesh.ts";
import { loadMeshLibrary } from "#kernel/library/mesh-library.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { filletOrChamferWithHistory } from "#kernel/operations/fillet-chamfer.ts";
import { polygonFace, turnOf } from "#kernel/operations/solids/prisms-and-turns.ts";
import { triplesOf } from "#kernel/protocol/write-triples.ts";
import { openBodyWorkshop } from "#test/support/kernel/kernel-bodies.ts";
import { emptyModel } from "#test/support/kernel/kernel-context.ts";
import { solidMaker } from "#test/support/kernel/kernel-solids.ts";

import { extractEdgeMesh, extractMesh } from "./extract-mesh.ts";
import { isFarOff, faceMeshWithin } from "./face-mesh-within.ts";
import type { Triangles } from "./face-mesh.ts";
import { mendTornFaces } from "./mend-torn-faces.ts";
import { mergeFaceMeshes } from "./merge-face-meshes.ts";
import { tessellateFaces } from "./tessellate-faces.ts";

const { triangulate } = await loadMeshLibrary();
const { oc, topologyOf, describeFace } = emptyModel().context;
const solids = solidMaker(oc);
const TOLERANCE = { linear: 0.05, angular: 0.2 };

const frustum = turnOf(
  oc,
  polygonFace(oc, [
    [0, 0, 0],
    [30, 0, 0],
    [26, 0, 60],
    [0, 0, 60],
  ]),
  [0, 0, 0],
  [0, 0, 1],
);
/** Reaches over the seam of the cone, and pierces it on one side. */
const rod = solids.cylinder(5, 40, [20, 1, 30], [1, 0, 0]);

/** The area that its normals see from outside less what they see from inside, which folds would show. */
function facingArea({ positions, normals, indices }: Triangles): number {
  const [points, directions] = [triplesOf(positions), triplesOf(normals)];
  const origin: Vec3 = [0, 0, 0];
  return triplesOf(indices).reduce((sum, [first, second, third]) => {
    const [a, b, c] = [first, second, third].map((corner) => points[corner] ?? origin);
    // Half the cross product is the area, and its product with the normal turns negative for a
    // triangle that is folded over. A NaN would fail the comparison with the area.
    return a && b && c ? sum + vecDot(vecCross(vecSub(b, a), vecSub(c, a)), directions[first] ?? origin) / 2 : NaN;
  }, 0);
}

it.each([
  ["a shaft", solids.fuse(frustum, rod)],
  ["a hole", solids.cut(solids.cut(solids.box([80, 80, 60], [-40, -40, 0]), frustum), rod)],
  ["a mirrored shaft", solids.mirrored(solids.fuse(frustum, rod), 7)],
])("meshes the cone of %s from its borders, and tells if triangles run through its inside", (_what, solid) => {
  const { faces, edges, faceEdges, edgeFaces } = topologyOf(solid);
  const index = faces.findIndex((face) => describeFace(face).surface === "cone");
  const face = faces[index];
  if (!face) throw new Error("No cone");
  const own = (faceEdges[index] ?? []).filter((edge) => edgeFaces[edge]?.length === 2);
  const [sound] = extractMesh(oc, [face], TOLERANCE);
  // The face has to be meshed before this, since the polylines are read from its mesh.
  const borders = extractEdgeMesh(
    oc,
    own.flatMap((edge) => edges[edge] ?? []),
    [face],
    TOLERANCE,
  );
  const anew = faceMeshWithin(oc, face, borders, triangulate, TOLERANCE);
  if (!sound || !anew) throw new Error("No mesh");
  expect(facingArea(anew) / describeFace(face).area).toBeCloseTo(1, 2);

  const third = Math.floor(sound.positions.length / 9);
  // One triangle between points far apart in the list: its corners lie on the cone, but its middle
  // doesn't.
  const cut = { ...sound, indices: new Uint32Array([0, third, 2 * third]) };
  expect([sound, anew, cut].map((mesh) => isFarOff(mesh, TOLERANCE))).toEqual([false, false, true]);
});

/** The solid with roundings along the edges that have these middles. */
function rounded(shape: TopoDS_Shape, radius: number, ...middles: readonly Vec3[]): TopoDS_Shape {
  const { edges, edgeGeoms } = topologyOf(shape);
  // Edges are found by their middles on the shape as it stands, so earlier roundings shift the
  // places to ask for. A middle that matches no edge gives -1, and the next line drops it without
  // a word.
  const chosen = middles.map((middle) => edgeGeoms.findIndex(({ midpoint }) => vecDistance(midpoint, middle) < 1e-3));
  const found = chosen.flatMap((edge) => edges[edge] ?? []);
  return filletOrChamferWithHistory(oc, "fillet", shape, found, radius).shape;
}

/** The rim of its plate lies a hair beside the wall of its boss. */
function bossOnArm(): TopoDS_Shape {
  // The distance of this corner from the axis is about 8.99997, which becomes the radius of the
  // plate, while the boss has 9. Their walls are thus some 0.00003 apart.
  const [x, y] = [0.2571, 8.9963];
  const arm = solids.prism(
    [
      [-50, -10.4],
      [x, -y],
      [x, y],
      [-50, 10.4],
    ],
    4,
  );
  const plate = solids.fuse(arm, solids.cylinder(Math.hypot(x, y), 4));
  // The edge at the foot of the boss, on the side of the arm.
  return rounded(solids.fuse(plate, solids.cylinder(9, 8)), 1, [-9, 0, 4]);
}

/** Two of its roundings that meet are both left out. */
function cornerGuard(): TopoDS_Shape {
  const block = rounded(solids.box([45, 45, 45]), 3, [0, 0, 22.5]);
  // The first rounding takes 3 off the edge along x, which now runs from 3 to 45 and has its
  // middle at 24.
  const outside = rounded(block, 4, [24, 0, 0], [45, 22.5, 0], [22.5, 45, 0]);
  // From 4 the inner box reaches to 46, past the block's 45, so the cut opens three sides and
  // leaves walls 4 thick.
  const guard = solids.cut(outside, solids.box([42, 42, 42], [4, 4, 4]));
  const inside = rounded(guard, 2, [4, 4, 24.5], [4, 24.5, 4], [24.5, 4, 4]);
  // The inner rounding of 2 lets the first of these edges start at 6 instead of 4, hence the
  // middle (6 + 45) / 2 = 25.5.
  const top = rounded(inside, 1, [4, 25.5, 45], [2, 45, 45], [0, 24, 45], [45, 2, 45]);
  // An eighth of a turn along a rounding of radius 1, counted from centre lines at 44 and 3, ends
  // at 44.707 and 3.707.
  const end = Math.SQRT1_2;
  return rounded(top, 0.5, [44 + end, 3 + end, 44 + end], [3 + end, 44 + end, 44 + end]);
}

it.each([
  ["a boss on an arm", bossOnArm],
  ["a corner guard", cornerGuard],
])("closes the mesh of %s, where roundings have borders that cross themselves by a hair", async (_what, solid) => {
  const { results, body } = await openBodyWorkshop();
  expect(isClosedMesh(results.exportMesh(body("part", solid()), { linear: 0.01, angular: 0.1 }))).toBe(true);
});

it.each([
  ["", 1],
  [", also inside out", -1],
])("meshes a free-form face that the library left out%s", async (_how, side) => {
  const workshop = await openBodyWorkshop();
  const block = solids.box([20, 10, 10]);
  const { edges } = topologyOf(block);
  const { shape } = filletOrChamferWithHistory(oc, "fillet", block, edges.slice(0, 1), 1, { size2: 3 });
  const topology = topologyOf(shape);
  const { faces } = workshop.body("block", shape);
  const index = faces.findIndex(({ surface }) => surface === "other");
  const { meshes } = tessellateFaces(oc, triangulate, topology, faces, [], TOLERANCE);
  // If no face is free-form, the index is -1 and this slice is empty, so the test stops below
  // instead of tearing the last face.
  const [whole] = meshes.slice(index, index + 1);
  if (!whole) throw new Error("No free-form face");
  const torn = meshes.with(index, { ...whole, indices: new Uint32Array() });
  // A negative area stands for a face that is inside out.
  const records = faces.map(({ area }) => ({ area: side * area }));
  const mended = mendTornFaces(oc, triangulate, topology, records, torn);
  // With -1 the new triangles run against those of the neighbours, so the mesh must not count as
  // closed.
  expect(isClosedMesh(mergeFaceMeshes(mended))).toBe(side > 0);
  const [face, record] = [mended[index], faces[index]];
  // The record here keeps its positive area, so the quotient is near -1 when the triangles are
  // wound against their normals.
  expect(face && record && facingArea(face) / record.area).toBeCloseTo(side, 1);
});
