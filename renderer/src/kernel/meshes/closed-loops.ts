import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { edgeCourse } from "#foundation/model/evaluation/edge-points.ts";

import type { Polyline } from "./polyline.ts";

/**
 * Joins the polylines round a face end to end and answers the points of each closed loop; null when an end is left over.
 * Loops may touch in a corner. No two of them have more than one in common, which would part the face, so each way that
 * comes back to a corner is a loop of its own.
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
  for (const meeting of byEnd.values()) if (meeting.length % 2 !== 0) return null;

  const joined = new Set<Vec3[]>();
  for (const start of byEnd.keys()) {
    const path: { readonly from: string; readonly points: readonly Vec3[] }[] = [];
    for (let end = start; ;) {
      const seen = path.findIndex(({ from }) => from === end);
      if (seen >= 0) loops.push(path.splice(seen).flatMap(({ points }) => points));
      const next = byEnd.get(end)?.find((points) => !joined.has(points));
      if (!next) break;
      joined.add(next);
      const points = nameOf(next[0]) === end ? next : next.toReversed();
      path.push({ from: end, points: points.slice(1) });
      end = nameOf(points.at(-1));
    }
  }
  return loops.every((loop) => loop.length > 2) ? loops : null;
}

const nameOf = (point: Vec3 | undefined): string => String(point);
