import { vecDistance, vecDot, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { EdgeSignature, FaceSignature } from "#foundation/model/references/face-and-edge-refs.ts";

import type { FaceGeometry } from "../naming/face-record.ts";
import type { EdgeGeometry } from "../topology/edge-geometry.ts";

import { positionTolerance } from "./position-tolerance.ts";

const SAME_DIRECTION = 1 - 1e-4;
const SIZE_TOLERANCE = 0.05;

/** The one face that still looks as it was recorded; nothing when there are several. */
export function rebindFaceByGeometry(
  { surface, normal, centroid, area }: FaceSignature,
  faces: readonly FaceGeometry[],
  diagonal: number,
): number | undefined {
  return onlyIndex(
    faces,
    (face) =>
      face.surface === surface &&
      (!normal || (face.normal !== null && vecDot(face.normal, normal) >= SAME_DIRECTION)) &&
      isNear(face.centroid, centroid, diagonal) &&
      isSimilarSize(face.area, area),
  );
}

/** As for faces, but an edge may have been turned round, and older versions left splines for some straight ones. */
export function rebindEdgeByGeometry(
  { curve, direction, midpoint, length }: EdgeSignature,
  edges: readonly EdgeGeometry[],
  diagonal: number,
): number | undefined {
  return onlyIndex(
    edges,
    (edge) =>
      (edge.curve === curve || (edge.curve === "line" && curve === "other")) &&
      (!direction || (edge.direction !== null && Math.abs(vecDot(edge.direction, direction)) >= SAME_DIRECTION)) &&
      isNear(edge.midpoint, midpoint, diagonal) &&
      isSimilarSize(edge.length, length),
  );
}

const isNear = (a: Vec3, b: Vec3, diagonal: number): boolean => vecDistance(a, b) <= positionTolerance(diagonal);

const isSimilarSize = (size: number, recorded: number): boolean =>
  Math.abs(size / Math.max(recorded, 1e-9) - 1) <= SIZE_TOLERANCE;

function onlyIndex<Item>(items: readonly Item[], fits: (item: Item) => boolean): number | undefined {
  const first = items.findIndex(fits);
  return first >= 0 && first === items.findLastIndex(fits) ? first : undefined;
}
