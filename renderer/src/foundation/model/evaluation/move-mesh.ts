/*
 * Applies a rigid transform to a body's mesh, faces and edges, returning new objects beside the
 * old ones. Points get rotation and translation, while normals and directions are only rotated.
 * The mesh arrays are sliced first because moveTriples overwrites what it is given.
 */
import { shareBuffer } from "#foundation/basics/bytes/share-buffer.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { transformDirectionBy, transformPointBy, type RigidTransform } from "#foundation/geometry/placement.ts";

import type { BodyMesh, ResultEdge, ResultFace } from "./result-body.ts";

/** Writes the moved points over the given ones; three numbers each. */
function moveTriples(triples: Float32Array, { m }: RigidTransform, [tx, ty, tz]: Vec3): Float32Array {
  // The matrix is row by row: the first three numbers give the new x.
  const [xx, xy, xz, yx, yy, yz, zx, zy, zz] = m;
  for (let at = 0; at < triples.length; at += 3) {
    // All three are read before any is written, since the new y and z still need the old x.
    const [x = 0, y = 0, z = 0] = [triples[at], triples[at + 1], triples[at + 2]];
    triples[at] = xx * x + xy * y + xz * z + tx;
    triples[at + 1] = yx * x + yy * y + yz * z + ty;
    triples[at + 2] = zx * x + zy * y + zz * z + tz;
  }
  return triples;
}

/** Shares whatever a move leaves as it is. */
export const moveMesh = (mesh: BodyMesh, transform: RigidTransform): BodyMesh => ({
  ...mesh,
  positions: moveTriples(mesh.positions.slice(), transform, transform.t),
  normals: moveTriples(mesh.normals.slice(), transform, [0, 0, 0]),
});

/**
 * A null normal stays null.
 */
export const moveFaces = (faces: readonly ResultFace[], transform: RigidTransform): readonly ResultFace[] =>
  faces.map((face) => ({
    ...face,
    centroid: transformPointBy(transform, face.centroid),
    normal: face.normal && transformDirectionBy(transform, face.normal),
  }));

export function moveEdges(edges: readonly ResultEdge[], transform: RigidTransform): readonly ResultEdge[] {
  // The arrays come in the order of the edges, so each edge finds its own by index below, where it
  // is overwritten.
  const segments = shareBuffer(edges.map((edge) => edge.segments));
  return edges.map((edge, index) => ({
    ...edge,
    midpoint: transformPointBy(transform, edge.midpoint),
    direction: edge.direction && transformDirectionBy(transform, edge.direction),
    ...(edge.center && { center: transformPointBy(transform, edge.center) }),
    segments: moveTriples(segments[index] ?? new Float32Array(), transform, transform.t),
  }));
}
