/*
 * Measures the cylinder under a face reference: its radius, its two ends, the direction between
 * them and whether it is a hole. The face is looked up in the evaluation, its border edges are
 * projected onto the axis, and the resulting span is turned so that `b` is the end where an
 * unflipped thread starts. Results are kept by face record, including the null of a face that
 * can't be measured.
 */
import {
  vecAcross,
  vecAdd,
  vecAt,
  vecDot,
  vecLength,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { edgePoints } from "#foundation/model/evaluation/edge-points.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { cylinderOfFace } from "#foundation/model/evaluation/face-cylinder.ts";
import { findBody, findFace } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody, ResultFace } from "#foundation/model/evaluation/result-body.ts";
import { cylinderSpan } from "#foundation/model/maker/cylinder-span.ts";
import { startsAbove } from "#foundation/model/maker/thread-span.ts";
import type { FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";

/** A boss or a hole as a thread sees it. */
export interface ThreadCylinder {
  readonly radius: number;
  /** From `a` to `b`. */
  readonly dir: Vec3;
  readonly a: Vec3;
  /** The end at which the kernel starts a thread that is not flipped. */
  readonly b: Vec3;
  readonly length: number;
  readonly internal: boolean;
}

/** Unchanged bodies keep their records from one evaluation to the next. */
const measured = new WeakMap<ResultFace, ThreadCylinder | null>();

/** Null unless the face is there and is a cylinder. */
export function threadCylinderInfo(
  evaluation: Pick<EvaluationResult, "bodies">,
  ref: Pick<FaceRef, "bodyId" | "key"> | null,
): ThreadCylinder | null {
  const body = ref && findBody(evaluation, ref.bodyId);
  const face = body && findFace(body, ref.key);
  if (!body || !face) return null;
  // Asks `has` rather than testing the value, since null is a result too and would otherwise be
  // measured again each time.
  if (!measured.has(face)) measured.set(face, measure(body, face));
  return measured.get(face) ?? null;
}

function measure(body: ResultBody, face: ResultFace): ThreadCylinder | null {
  const cylinder = cylinderOfFace(body, face);
  // The ends are read from the border edges, so a face without any has no span.
  if (!cylinder || face.edgeIndices.length === 0) return null;
  const { center, axis, radius, convex } = cylinder;
  const { positions, indices } = body.mesh;
  // Heights are measured along the axis from `center`, so they may be negative. The face itself is
  // left out of the neighbours, as an edge can have it on both sides.
  const { span } = cylinderSpan({
    convex,
    borders: face.edgeIndices
      .flatMap((index) => body.edges[index] ?? [])
      .map(({ segments, faceIndices }) => ({
        heights: edgePoints(segments).map((point) => vecDot(vecSub(point, center), axis)),
        neighbours: faceIndices.filter((index) => body.faces[index] !== face),
      })),
    slopeOf: (index) => vecDot(body.faces[index]?.normal ?? [0, 0, 0], axis),
    beyondOf(index) {
      const { triangleStart = 0, triangleCount = 0 } = body.faces[index] ?? {};
      // Takes the triangle in the middle of the face's range, the fourth of seven, and three
      // indices for each triangle.
      const first = 3 * (triangleStart + (triangleCount >> 1));
      const corners = Array.from(indices.subarray(first, first + 3), (vertex) => vecAt(positions, vertex));
      // How far the triangle's corners lie from the axis on average, less the radius: corners at
      // 5, 5 and 8 round a radius of 3 give 3. A negative result lies inside the cylinder.
      return corners.reduce((sum, corner) => sum + vecLength(vecAcross(vecSub(corner, center), axis)), 0) / 3 - radius;
    },
  });
  const [lo, hi] = [vecAdd(center, vecScale(axis, span.lo)), vecAdd(center, vecScale(axis, span.hi))];
  // Ends and direction are swapped together, so that `dir` still runs from `a` to `b`. A boss
  // hanging from z = 0 to -8 has `b` at -8.
  const ends = startsAbove(span) ? { a: lo, b: hi, dir: axis } : { a: hi, b: lo, dir: vecScale(axis, -1) };
  return { radius, ...ends, length: span.hi - span.lo, internal: !convex };
}
