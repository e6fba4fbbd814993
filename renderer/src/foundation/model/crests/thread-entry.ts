import { vecAcross, vecAdd, vecDot, vecLength, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";

import { edgePoint } from "../evaluation/edge-points.ts";
import { entersAtHighEnd, type ThreadSpan } from "../maker/thread-span.ts";

import { axialExtent, faceCorners, type ThreadCrest } from "./cylinder-crest.ts";

/** Where a part is put to a thread. */
export interface ThreadEntry {
  /** The direction of screwing in, of length 1. */
  readonly into: Vec3;
  readonly entry: Vec3;
  readonly length: number;
}

/** How far the flanks reach along the crest's axis, from its origin; without any, how far the face itself does. */
export function threadSpanOfCrest(crest: ThreadCrest): ThreadSpan {
  const { body, origin, dir, radius } = crest;
  const { positions } = body.mesh;
  const heightsNearAxis = (vertices: Iterable<number>): readonly [number, number] => {
    let [lo, hi] = [Infinity, -Infinity];
    for (const vertex of vertices) {
      const offset = vecSub(edgePoint(positions, vertex), origin);
      if (vecLength(vecAcross(offset, dir)) > 1.6 * radius) continue;
      [lo, hi] = [Math.min(lo, vecDot(offset, dir)), Math.max(hi, vecDot(offset, dir))];
    }
    return [lo, hi];
  };
  const freeForm = body.faces.filter(({ surface }) => surface === "other");
  const flanks = heightsNearAxis(new Set(freeForm.flatMap((face) => Array.from(faceCorners(body, face)))));
  const [lo, hi] = flanks[0] < flanks[1] ? flanks : axialExtent(crest, crest);
  const [bottom, top] = heightsNearAxis(new Set(body.mesh.indices));
  const tolerance = Math.max(0.3, 0.05 * radius);
  return { lo, hi, loFree: bottom >= lo - tolerance, hiFree: top <= hi + tolerance };
}

export function threadEntry(crest: ThreadCrest, otherEnd = false, span = threadSpanOfCrest(crest)): ThreadEntry {
  const { origin, dir } = crest;
  const isHigh = entersAtHighEnd(span, dir, otherEnd);
  return {
    into: vecScale(dir, isHigh ? -1 : 1),
    entry: vecAdd(origin, vecScale(dir, isHigh ? span.hi : span.lo)),
    length: span.hi - span.lo,
  };
}
