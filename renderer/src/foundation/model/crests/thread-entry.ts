import { anyPerpendicular, vecAdd, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { nearestHit } from "#foundation/geometry/triangles/tree/ray-triangle.ts";

import type { ResultFace } from "../evaluation/result-body.ts";
import { entersAtHighEnd, type ThreadSpan } from "../maker/thread-span.ts";

import { areCoaxial, axialExtent, cylinderCrests, type ThreadCrest } from "./cylinder-crest.ts";

/** Where a part is put to a thread. */
export interface ThreadEntry {
  /** The direction of screwing in, of length 1. */
  readonly into: Vec3;
  readonly entry: Vec3;
  readonly length: number;
}

/** Unchanged bodies keep their records, and commands ask at every change of the selection. */
const spans = new WeakMap<ResultFace, ThreadSpan>();

/** How far the flanks reach along the crest's axis, from its origin; without any, how far the face itself does. */
export function threadSpanOfCrest(crest: ThreadCrest): ThreadSpan {
  const span = spans.get(crest.face) ?? measureSpan(crest);
  spans.set(crest.face, span);
  return span;
}

function measureSpan(crest: ThreadCrest): ThreadSpan {
  const { body, origin, dir, radius } = crest;
  const [ownLo, ownHi] = axialExtent(crest, crest);
  const { lo, hi, middle } = flankExtent(crest) ?? { lo: ownLo, hi: ownHi, middle: 0.9 * radius };
  const tolerance = Math.max(0.3, 0.05 * radius);
  // A plain head has no corner near the axis, so a line through the teeth has to find it.
  const onLine = vecAdd(origin, vecScale(anyPerpendicular(dir), middle));
  const coaxial = new Set(cylinderCrests(body).flatMap((other) => (areCoaxial(other, crest) ? other.face : [])));
  const beyond = body.faces.filter((face) => face.surface !== "other" && !coaxial.has(face));
  const isFree = (height: number, sense: number): boolean => {
    const ray = { origin: vecAdd(onLine, vecScale(dir, height + sense * tolerance)), direction: vecScale(dir, sense) };
    return beyond.every((face) => nearestHit(body.mesh, face.triangleStart, face.triangleCount, ray) === Infinity);
  };
  return { lo, hi, loFree: isFree(lo, -1), hiFree: isFree(hi, 1) };
}

/** Of the free-form faces near the axis: their heights, and the radius half way up their teeth. */
function flankExtent({ body, origin: [ox, oy, oz], dir: [dx, dy, dz], radius }: ThreadCrest) {
  let [lo, hi, inner, outer] = [Infinity, -Infinity, Infinity, 0];
  // A flank reaches furthest at its edges, which have far fewer points than its triangles.
  for (const { segments, faceIndices } of body.edges) {
    if (!faceIndices.some((index) => body.faces[index]?.surface === "other")) continue;
    for (let at = 0; at < segments.length; at += 3) {
      const x = (segments[at] ?? 0) - ox;
      const y = (segments[at + 1] ?? 0) - oy;
      const z = (segments[at + 2] ?? 0) - oz;
      const height = x * dx + y * dy + z * dz;
      const squared = x * x + y * y + z * z - height * height;
      if (squared > (1.6 * radius) ** 2) continue;
      lo = Math.min(lo, height);
      hi = Math.max(hi, height);
      inner = Math.min(inner, squared);
      outer = Math.max(outer, squared);
    }
  }
  return lo < hi ? { lo, hi, middle: (Math.sqrt(Math.max(0, inner)) + Math.sqrt(outer)) / 2 } : null;
}

export function threadEntry(crest: ThreadCrest, otherEnd = false): ThreadEntry {
  const span = threadSpanOfCrest(crest);
  const { origin, dir } = crest;
  const isHigh = entersAtHighEnd(span, dir, otherEnd);
  return {
    into: vecScale(dir, isHigh ? -1 : 1),
    entry: vecAdd(origin, vecScale(dir, isHigh ? span.hi : span.lo)),
    length: span.hi - span.lo,
  };
}
