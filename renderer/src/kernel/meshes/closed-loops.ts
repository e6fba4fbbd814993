import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { edgeCourse } from "#foundation/model/evaluation/edge-points.ts";

import type { Polyline } from "./polyline.ts";

/**
 * Joins polylines end to end and answers the points of each closed loop. Null when an end stands alone, or when more
 * than two meet, since the way through is not clear then.
 */
export function closedLoops(borders: readonly Polyline[]): Vec3[][] | null {
  const loops: Vec3[][] = [];
  const byEnd = new Map<string, Vec3[][]>();
  for (const border of borders) {
    const points = edgeCourse(border);
    const [start, end] = [nameOf(points[0]), nameOf(points.at(-1))];
    // An edge may be shorter than the numbers can tell.
    if (start === end && points.length < 3) continue;
    if (start === end) loops.push(points.slice(1));
    else for (const name of [start, end]) byEnd.set(name, [...(byEnd.get(name) ?? []), points]);
  }
  for (const meeting of byEnd.values()) if (meeting.length !== 2) return null;

  const joined = new Set<Vec3[]>();
  for (const [start, [first]] of byEnd) {
    const loop: Vec3[] = [];
    let end = start;
    for (let next = first; next && !joined.has(next);) {
      const points = next;
      joined.add(points);
      const forward = nameOf(points[0]) === end;
      loop.push(...(forward ? points : points.toReversed()).slice(1));
      end = nameOf(forward ? points.at(-1) : points[0]);
      next = byEnd.get(end)?.find((other) => other !== points);
    }
    if (loop.length > 0) loops.push(loop);
  }
  return loops.every((loop) => loop.length > 2) ? loops : null;
}

const nameOf = (point: Vec3 | undefined): string => String(point);
