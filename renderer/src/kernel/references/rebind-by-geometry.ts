import { vecDistance, vecDot, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { isVec3 } from "#foundation/basics/values/value-tests.ts";
import type { EdgeGeometry } from "#foundation/model/evaluation/edge-geometry.ts";
import type { EdgeSignature, FaceSignature } from "#foundation/model/references/face-and-edge-refs.ts";
import { creatingFeatureOf } from "#foundation/model/references/topology-keys.ts";
import type { FaceGeometry } from "#kernel/topology/face-record.ts";

import { positionTolerance } from "./position-tolerance.ts";

/** How much a face or edge may differ from what was recorded. */
interface Tolerance {
  /** One less the cosine of the angle. */
  readonly direction: number;
  readonly position: number;
  /** As a share. */
  readonly size: number;
}

const toleranceOf = (diagonal: number): Tolerance => ({
  direction: 1e-4,
  position: positionTolerance(diagonal),
  size: 0.05,
});

/** What rebuilding alone may change. */
export const noiseOf = (diagonal: number): Tolerance => ({
  direction: 1e-7,
  position: 1e-3 * positionTolerance(diagonal),
  size: 5e-5,
});

/** The one face that still looks as it was recorded; nothing when there are several. */
export const rebindFaceByGeometry = (
  signature: FaceSignature,
  faces: readonly FaceGeometry[],
  diagonal: number,
): number | undefined =>
  likestIndex(diagonal, (tolerance) => onlyIndex(faces, (face) => isSameFace(face, signature, tolerance)));

export const rebindEdgeByGeometry = (
  signature: EdgeSignature,
  edges: readonly EdgeGeometry[],
  diagonal: number,
): number | undefined =>
  likestIndex(diagonal, (tolerance) => onlyIndex(edges, (edge) => isSameEdge(edge, signature, tolerance)));

/** What is just as it was recorded comes first: the two rims of a thin wall look much the same. */
const likestIndex = (diagonal: number, find: (tolerance: Tolerance) => number | undefined): number | undefined =>
  find(noiseOf(diagonal)) ?? find(toleranceOf(diagonal));

/**
 * What a face or edge that was found by its geometry is called from now on. One beside a face of another step only took
 * the place of the recorded one, which may come back.
 */
export function keyAfterRebinding(recorded: string, found: string): string {
  const steps = new Set(recorded.split("|").map(creatingFeatureOf));
  return found.split("|").every((face) => steps.has(creatingFeatureOf(face))) ? found : recorded;
}

// Files may hold projections that never recorded what they look like.

export const hasFaceMoved = (face: FaceGeometry, recorded: FaceSignature, diagonal: number): boolean =>
  !isVec3(recorded.centroid) || !isSameFace(face, recorded, noiseOf(diagonal));

export const hasEdgeMoved = (edge: EdgeGeometry, recorded: EdgeSignature, diagonal: number): boolean =>
  !isVec3(recorded.midpoint) || !isSameEdge(edge, recorded, noiseOf(diagonal));

const isSameFace = (
  face: FaceGeometry,
  { surface, normal, centroid, area }: FaceSignature,
  tolerance: Tolerance,
): boolean =>
  face.surface === surface &&
  (!normal || (face.normal !== null && vecDot(face.normal, normal) >= 1 - tolerance.direction)) &&
  isNear(face.centroid, centroid, tolerance) &&
  isSimilarSize(face.area, area, tolerance);

/** As for faces, but an edge may have been turned round, and older versions left splines for some straight ones. */
const isSameEdge = (
  edge: EdgeGeometry,
  { curve, direction, midpoint, length }: EdgeSignature,
  tolerance: Tolerance,
): boolean =>
  (edge.curve === curve || (edge.curve === "line" && curve === "other")) &&
  (!direction || (edge.direction !== null && Math.abs(vecDot(edge.direction, direction)) >= 1 - tolerance.direction)) &&
  isNear(edge.midpoint, midpoint, tolerance) &&
  isSimilarSize(edge.length, length, tolerance);

const isNear = (a: Vec3, b: Vec3, { position }: Tolerance): boolean => vecDistance(a, b) <= position;

const isSimilarSize = (measured: number, recorded: number, { size }: Tolerance): boolean =>
  Math.abs(measured / Math.max(recorded, 1e-9) - 1) <= size;

function onlyIndex<Item>(items: readonly Item[], fits: (item: Item) => boolean): number | undefined {
  const first = items.findIndex(fits);
  return first >= 0 && first === items.findLastIndex(fits) ? first : undefined;
}
