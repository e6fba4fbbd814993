/*
 * Checks that mendConeMesh leaves a sound mesh of a cone alone and replaces one that cuts through
 * the inside. The library meshes the face first, then the polylines of its borders are read from
 * that same face, and both go into the mending. The outcome is judged by its area, from which
 * folded triangles are subtracted.
 */
import { expect, it } from "vitest";

import { vecCross, vecDot, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { loadMeshLibrary } from "#kernel/library/mesh-library.ts";
import { polygonFace, turnOf } from "#kernel/operations/solids/prisms-and-turns.ts";
import { triplesOf } from "#kernel/protocol/write-triples.ts";
import { emptyModel } from "#test/support/kernel/kernel-context.ts";
import { solidMaker } from "#test/support/kernel/kernel-solids.ts";

import { mendConeMesh } from "./cone-face-mesh.ts";
import { extractEdgeMesh, extractMesh } from "./extract-mesh.ts";
import type { Triangles } from "./face-mesh.ts";

const { triangulate } = await loadMeshLibrary();
const { oc, topologyOf, describeFace } = emptyModel().context;
const solids = solidMaker(oc);
const TOLERANCE = { linear: 0.05, angular: 0.2 };

/**
 * The slanted side from radius 30 to 26 sweeps the cone, whose radius is 28 at height 30, where
 * the rod pierces it.
 */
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
    // A triangle wound against its normal is subtracted: 2 outward and 0.5 folded back give 1.5.
    return a && b && c ? sum + vecDot(vecCross(vecSub(b, a), vecSub(c, a)), directions[first] ?? origin) / 2 : NaN;
  }, 0);
}

it.each([
  ["a shaft", solids.fuse(frustum, rod)],
  ["a hole", solids.cut(solids.cut(solids.box([80, 80, 60], [-40, -40, 0]), frustum), rod)],
  ["a mirrored shaft", solids.mirrored(solids.fuse(frustum, rod), 7)],
])("meshes the cone of %s anew from its borders if its triangles run through the inside", (_what, solid) => {
  const { faces, edges, faceEdges, edgeFaces } = topologyOf(solid);
  const index = faces.findIndex((face) => describeFace(face).surface === "cone");
  const face = faces[index];
  if (!face) throw new Error("No cone");
  // The seam has the cone on both sides, so asking for two faces leaves it out, as mendConeMesh
  // requires.
  const own = (faceEdges[index] ?? []).filter((edge) => edgeFaces[edge]?.length === 2);
  const [sound] = extractMesh(oc, [face], TOLERANCE);
  const borders = extractEdgeMesh(
    oc,
    own.flatMap((edge) => edges[edge] ?? []),
    [face],
    TOLERANCE,
  );
  if (!sound) throw new Error("No mesh");
  const mend = (mesh: Triangles) => mendConeMesh(oc, face, mesh, borders, triangulate, TOLERANCE);
  expect(mend(sound)).toBeNull();

  // Nine numbers make three points, so 900 numbers give 100, and the corners 0, 100 and 200. Their
  // one triangle has its middle further from the cone than the 5 * 0.05 that the mending lets
  // pass.
  const third = Math.floor(sound.positions.length / 9);
  const mended = mend({ ...sound, indices: new Uint32Array([0, third, 2 * third]) });
  const { area } = describeFace(face);
  expect(mended && facingArea(mended) / area).toBeCloseTo(1, 2);
});
