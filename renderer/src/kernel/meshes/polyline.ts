import type { Vec3 } from "#foundation/basics/math/vec3.ts";

/** The straight pieces of an edge in order: pairs of points, six numbers each. None at the tip of a cone. */
export type Polyline = Float32Array;

export const isSamePolyline = (a: Polyline, b: Polyline | undefined): boolean =>
  a === b || (a.length === b?.length && a.every((value, index) => value === b[index]));

export function pointsOf(line: Polyline): Vec3[] {
  const points: Vec3[] = [];
  for (let at = 0; at < line.length; at += 6) {
    if (at === 0) points.push([line[0] ?? 0, line[1] ?? 0, line[2] ?? 0]);
    points.push([line[at + 3] ?? 0, line[at + 4] ?? 0, line[at + 5] ?? 0]);
  }
  return points;
}
