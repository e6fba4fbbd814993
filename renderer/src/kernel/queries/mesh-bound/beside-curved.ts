import { vecDot, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { boxDistance } from "#foundation/geometry/box3.ts";
import { transformDirectionBy, transformPointBy } from "#foundation/geometry/placement.ts";
import { triangleDistance } from "#foundation/geometry/triangles/tree/triangle-distance.ts";

import type { ClearanceMesh } from "./clearance-mesh.ts";
import type { MeshPair } from "./mesh-pair.ts";
import type { NearFaces } from "./nearest-facets.ts";

/** Of the cosine between the normal of a flat face and the way across: the face then lies along that way. */
const ALONG_FACE = 0.3;
const ON_FACET = 1e-6;

/**
 * Whether a flat face is near a curved one only with its border, which it shares with another curved face. That one is
 * near there too, and is measured far more quickly than the end of a gear, with its hundreds of edges.
 */
export function isBesideCurved(
  { a, b, bInA }: MeshPair,
  { faceA, faceB, distance, pointA, pointB }: NearFaces,
): boolean {
  const [first, second] = [a.faces.get(faceA)?.at(0), b.faces.get(faceB)?.at(0)];
  if (!first || !second || (first.dev === 0) === (second.dev === 0)) return false;
  // So near the meshes don't tell the way across.
  if (distance <= a.root.dev + b.root.dev) return false;
  const across = vecScale(vecSub(pointB, pointA), 1 / distance);
  return first.dev === 0
    ? isAlong(first.normal, transformDirectionBy(bInA, across)) && isOnCurved(a, transformPointBy(bInA, pointA))
    : isAlong(second.normal, across) && isOnCurved(b, pointB);
}

const isAlong = (normal: Vec3, across: Vec3): boolean => Math.abs(vecDot(normal, across)) < ALONG_FACE;

function isOnCurved({ faces }: ClearanceMesh, point: Vec3): boolean {
  for (const facets of faces.values()) {
    const isCurved = (facets.at(0)?.dev ?? 0) > 0;
    if (!isCurved || boxDistance(facets.box, [point, point]) > ON_FACET) continue;
    if (facets.all().some(({ corners }) => triangleDistance(corners, [point, point, point]).distance < ON_FACET)) {
      return true;
    }
  }
  return false;
}
