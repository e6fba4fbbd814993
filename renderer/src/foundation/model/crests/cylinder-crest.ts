import { vecAcross, vecAt, vecDot, vecLength, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";

import { faceCorners } from "../evaluation/face-corners.ts";
import { cylinderOfFace } from "../evaluation/face-cylinder.ts";
import { faceRefOf } from "../evaluation/find-topology.ts";
import type { ResultBody, ResultFace } from "../evaluation/result-body.ts";
import type { FaceRef } from "../references/face-and-edge-refs.ts";

export interface RoundAxis {
  readonly origin: Vec3;
  /** Of length 1. */
  readonly dir: Vec3;
  readonly radius: number;
}

/** A cylindrical face: a pin, a bore, or the crest of a thread. */
export interface ThreadCrest extends RoundAxis {
  readonly body: ResultBody;
  readonly face: ResultFace;
  /** A bore, or the thread of a nut. */
  readonly internal: boolean;
}

/** Directions count as parallel or opposed within one degree. */
export const PARALLEL_COSINE = Math.cos(Math.PI / 180);

/** Unchanged bodies keep their records, and commands ask at every change of the selection. */
const known = new WeakMap<ResultBody, Map<ResultFace, ThreadCrest | null>>();

/** Null for a face that is no cylinder. */
export function cylinderCrest(body: ResultBody, face: ResultFace): ThreadCrest | null {
  const crests = known.get(body) ?? new Map<ResultFace, ThreadCrest | null>();
  known.set(body, crests);
  let crest = crests.get(face);
  if (crest === undefined) {
    crest = measureCrest(body, face);
    crests.set(face, crest);
  }
  return crest;
}

function measureCrest(body: ResultBody, face: ResultFace): ThreadCrest | null {
  const cylinder = cylinderOfFace(body, face);
  if (!cylinder) return null;
  return {
    body,
    face,
    origin: cylinder.center,
    dir: cylinder.axis,
    radius: cylinder.radius,
    internal: !cylinder.convex,
  };
}

export const cylinderCrests = (body: ResultBody): readonly ThreadCrest[] =>
  body.faces.flatMap((face) => cylinderCrest(body, face) ?? []);

export const crestFaceRef = ({ body, face }: Pick<ThreadCrest, "body" | "face">): FaceRef => faceRefOf(body.id, face);

/** The free-form faces beside it: the helical flanks, if it belongs to a modelled thread. */
export function threadFlankFaces({ body, face }: Pick<ThreadCrest, "body" | "face">): readonly ResultFace[] {
  const neighbours = new Set(face.edgeIndices.flatMap((index) => body.edges[index]?.faceIndices ?? []));
  return [...neighbours].flatMap((index) => body.faces[index] ?? []).filter(({ surface }) => surface === "other");
}

export const isThreadedCylinder = (crest: Pick<ThreadCrest, "body" | "face">): boolean =>
  threadFlankFaces(crest).length > 0;

/** Flanks run around the axis, and the round sides of letters on the same cylinder don't. */
const runsAround = ({ origin, dir, radius }: RoundAxis, { centroid }: ResultFace): boolean =>
  vecLength(vecAcross(vecSub(centroid, origin), dir)) < 0.75 * radius;

/** The one with the most flanks: the innermost of a nut, the outermost of a bolt. Of either kind unless one is asked for. */
export function bestThreadCrest(body: ResultBody, internal?: boolean): ThreadCrest | null {
  let best: ThreadCrest | null = null;
  let mostFlanks = 0;
  for (const face of body.faces) {
    // What could be flanks is counted first, since to measure every hole of a large import takes a while.
    const beside = face.surface === "cylinder" ? threadFlankFaces({ body, face }) : [];
    const crest = beside.length >= Math.max(1, mostFlanks) ? cylinderCrest(body, face) : null;
    if (!crest || crest.internal !== (internal ?? crest.internal)) continue;
    const flanks = beside.filter((flank) => runsAround(crest, flank)).length;
    const standsOut: boolean =
      best !== null && (crest.internal ? crest.radius < best.radius : crest.radius > best.radius);
    if (flanks > mostFlanks || (flanks === mostFlanks && standsOut)) [best, mostFlanks] = [crest, flanks];
  }
  return best;
}

export const areCoaxial = (a: RoundAxis, b: RoundAxis): boolean =>
  Math.abs(vecDot(a.dir, b.dir)) >= PARALLEL_COSINE &&
  vecLength(vecAcross(vecSub(b.origin, a.origin), a.dir)) <= 0.02 + 0.01 * Math.max(a.radius, b.radius);

/** From where to where a face reaches along an axis. */
export function axialExtent(
  { body, face }: Pick<ThreadCrest, "body" | "face">,
  { origin, dir }: Pick<RoundAxis, "origin" | "dir">,
): readonly [number, number] {
  let [lo, hi] = [Infinity, -Infinity];
  for (const vertex of faceCorners(body, face)) {
    const height = vecDot(vecSub(vecAt(body.mesh.positions, vertex), origin), dir);
    [lo, hi] = [Math.min(lo, height), Math.max(hi, height)];
  }
  return [lo, hi];
}

/** How far two coaxial faces run side by side; below 0 for those that lie apart. */
export function axialOverlap(a: ThreadCrest, b: ThreadCrest): number {
  const [first, second] = [axialExtent(a, a), axialExtent(b, a)];
  return Math.min(first[1], second[1]) - Math.max(first[0], second[0]);
}
