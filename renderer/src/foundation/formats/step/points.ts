import type { Vec3 } from "#foundation/basics/math/vec3.ts";

const POINT = /#(\d+)\s*=\s*CARTESIAN_POINT\s*\(\s*(?:(?:'[^']*')+|\$)\s*,\s*\(([^()]*)\)/gu;

/** The points with these numbers. A file has so many that they are found without reading all of it. */
export function pointsOf(text: string, wanted: ReadonlySet<number>): ReadonlyMap<number, Vec3> {
  const points = new Map<number, Vec3>();
  for (const [, id, coordinates = ""] of text.matchAll(POINT)) {
    if (!wanted.has(Number(id))) continue;
    const [x = NaN, y = NaN, z = NaN] = coordinates.split(",").map(Number);
    points.set(Number(id), [x, y, z]);
  }
  return points;
}
