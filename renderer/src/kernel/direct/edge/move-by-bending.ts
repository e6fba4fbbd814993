/*
 * Moves an edge by giving each face beside it a new surface through the moved edge. Samples along
 * the edge show how far it goes at each point, and with that the bent surfaces are worked out on
 * the untouched body. Planar faces then move first and the bent ones are replaced after them, each
 * found again by its key.
 */
import { vecDot, vecLength, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { transformPointBy, type RigidTransform } from "#foundation/geometry/placement.ts";
import { sampleEdges } from "#kernel/library/geometry/edge-geometry.ts";
import { faceNormalNear } from "#kernel/library/geometry/face-normals.ts";

import type { BodyEdit } from "../body-edit.ts";
import { movePlanarFace } from "../move/turn.ts";
import { extendedSurfaceFace } from "../zone/extended-surface.ts";
import { adoptNeighbourKeys } from "../zone/neighbour-keys.ts";
import { replaceFaceByZone } from "../zone/replace-by-zone.ts";

import { bendFaceWithEdge } from "./bend-face.ts";
import { FACE_LOST, facesAtEdge } from "./faces-at-edge.ts";

/** Moves an edge of any shape: a planar face at it takes the moved plane, and a curved one bends after it. */
export async function moveEdgeByBending(edit: BodyEdit, edge: number, placement: RigidTransform): Promise<void> {
  const { context, featureId } = edit;
  const faces = facesAtEdge(edit, edge).map((index) => edit.faceAt(index));
  const samples = sampleEdges(context.oc, edit.topology.edges.slice(edge, edge + 1), 33);
  const displacementAt = (point: Vec3) => vecSub(transformPointBy(placement, point), point);
  // The tolerance below grows with the longest displacement but never falls under 1e-6: a move of
  // 50 allows 5e-5.
  const scale = Math.max(1, ...samples.map((point) => vecLength(displacementAt(point))));
  const planes = faces.filter(({ geom }) => geom.normal).map(({ index }) => edit.keyAt(index));
  const bent = faces.flatMap(({ face, geom, index }) => {
    // A displacement square to the normal leaves the point on its surface, as when an elliptical
    // end moves along its cylinder. Such a face needs no bending.
    const slidesAlong = (point: Vec3) =>
      Math.abs(vecDot(displacementAt(point), faceNormalNear(context.oc, face, geom, point))) < 1e-6 * scale;
    if (geom.normal || samples.every(slidesAlong)) return [];
    // The surface is made now because the face's position and the samples belong to the body
    // before any change.
    return { key: edit.keyAt(index), surface: bendFaceWithEdge(edit, index, samples, displacementAt) };
  });

  // oxlint-disable no-await-in-loop -- each face moves on the shape that the one before left
  for (const key of planes) await movePlanarFace(edit, key, placement);
  for (const { key, surface } of bent) {
    // An earlier replacement may have swallowed this face, so its loss is reported before a zone
    // is built for it.
    edit.find(key, FACE_LOST);
    await replaceFaceByZone(edit, key, extendedSurfaceFace(context, surface, edit.diagonal + 10));
  }
  // oxlint-enable no-await-in-loop
  adoptNeighbourKeys(edit, `${featureId}:`, 0.001);
}
