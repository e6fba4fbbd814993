import { vecDot, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { faceMidNormal } from "#kernel/library/geometry/face-geometry.ts";
import { pointToShapeDistance } from "#kernel/library/geometry/shape-distance.ts";
import { solidsOf } from "#kernel/library/shapes.ts";
import { convexityOfEdge } from "#kernel/measures/edge-convexity.ts";
import { liesOnFaceSurface } from "#kernel/naming/face-identity.ts";
import { booleanWithHistory } from "#kernel/operations/boolean.ts";
import { nameNewShapeBy } from "#kernel/operations/pieces/key-new-shape.ts";
import { adjacentFaceIndices, faceBeyond } from "#kernel/topology/adjacent-faces.ts";

import type { BodyEdit } from "../body-edit.ts";
import { roundingAt } from "../fillets/rounding-at.ts";
import { isSide } from "../fillets/sides-and-fillets.ts";
import { nameOfPieces } from "../name-of-pieces.ts";

import { layerAcross } from "./layer-across.ts";

const SAME_PLACE = 1e-4;

/**
 * Moved past the beginning of a fillet at the far end of its walls, a flat face leaves a ring of that: the top of a boss
 * that is pushed into its rounded foot, or as a groove, the floor of a pocket that is raised into its rounded rim. This
 * ends the fillet at the moved face. False if that can't be done.
 */
export function trimPassedFillets(before: BodyEdit, edit: BodyEdit, key: string, distance: number): boolean {
  const { oc } = edit.context;
  const { index, geom } = before.find(key);
  const { normal, centroid } = geom;
  if (!normal) return true;
  const way = vecScale(normal, Math.sign(distance));
  const reach = Math.abs(distance);
  const progressOf = (point: Vec3): number => vecDot(way, vecSub(point, centroid));
  const progressAt = (edge: number): number => progressOf(before.topology.edgeGeoms[edge]?.midpoint ?? centroid);
  const isPassed = (edge: number) => progressAt(edge) > SAME_PLACE && progressAt(edge) < reach - SAME_PLACE;
  const walls = adjacentFaceIndices(before.topology, index);
  const fillets = filletsBeyond(before, [index, ...walls], isPassed, distance > 0);

  const isOnFillet = (point: Vec3): boolean =>
    fillets.some((fillet) => pointToShapeDistance(oc, point, before.faceAt(fillet).face) < SAME_PLACE);
  const isOnWall = (point: Vec3): boolean =>
    walls.some((wall) => liesOnFaceSurface(before.faceAt(wall).geom.id, point));
  const trimUpTo = (end: number): boolean => {
    const layer = layerAcross(before, index, vecScale(way, end), distance > 0 ? "convex" : "concave");
    const { shape } = edit.body;
    const left =
      distance > 0 ? booleanWithHistory(oc, "cut", layer, shape) : booleanWithHistory(oc, "common", shape, layer);
    const pieces = solidsOf(oc, left.shape)
      .map((piece) => ({ piece, points: edit.context.facesOf(piece).map((face) => faceMidNormal(oc, face).point) }))
      .filter(({ points }) => points.some(isOnFillet));
    // Where such a piece has other faces as well, there is more in it than the fillet.
    const isAtEnd = (point: Vec3) => Math.abs(progressOf(point) - end) < SAME_PLACE;
    if (!pieces.every(({ points }) => points.every((at) => isAtEnd(at) || isOnWall(at) || isOnFillet(at))))
      return false;
    for (const { piece } of pieces) {
      const named = nameNewShapeBy(edit.context, piece, (face) =>
        face.normal && Math.abs(progressOf(face.centroid) - reach) < SAME_PLACE
          ? nameOfPieces(before, [index])
          : { key: `${edit.featureId}:new`, aliases: [] },
      );
      edit.combine(named, distance > 0 ? "join" : "cut");
    }
    return true;
  };
  const endAt = (edge: number): number => {
    const { direction, length = 0 } = before.topology.edgeGeoms[edge] ?? {};
    return progressAt(edge) + (direction ? Math.abs(vecDot(way, direction)) * (length / 2) : 0);
  };
  const ends = fillets.map((fillet) =>
    Math.min(reach, Math.max(...(before.topology.faceEdges[fillet] ?? []).map(endAt))),
  );
  return [...new Map(ends.map((end) => [Math.round(end / SAME_PLACE), end])).values()].every(trimUpTo);
}

/** The fillets, and those that they run on into, that begin at these walls where the move has passed. */
function filletsBeyond(
  edit: BodyEdit,
  walls: readonly number[],
  isPassed: (edge: number) => boolean,
  convex: boolean,
): readonly number[] {
  const { context, body, topology } = edit;
  const isNext = (edge: number, face: number): boolean =>
    face >= 0 && !walls.includes(face) && convexityOfEdge(context, body, edge) === "smooth" && !isSide(edit, face);
  const next = (face: number): readonly number[] =>
    (topology.faceEdges[face] ?? []).filter(isPassed).flatMap((edge) => {
      const other = faceBeyond(topology, edge, face);
      return isNext(edge, other) ? [other] : [];
    });
  const fillets = new Set(walls.flatMap(next).filter((face) => roundingAt(edit, face)?.convex === convex));
  for (const fillet of fillets) for (const other of next(fillet)) fillets.add(other);
  return [...fillets];
}
