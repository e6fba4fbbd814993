import { vecAt, type Vec3 } from "#foundation/basics/math/vec3.ts";

/** The first and the last point of an edge; equal when it is closed. */
export const edgeEnds = (segments: Float32Array): readonly [Vec3, Vec3] => [
  vecAt(segments, 0),
  vecAt(segments, segments.length / 3 - 1),
];

/** Where the pieces of an edge begin and end; where two meet, the point comes twice. */
export const edgePoints = (segments: Float32Array): readonly Vec3[] =>
  Array.from({ length: segments.length / 3 }, (_, index) => vecAt(segments, index));

/** The points along an edge in order, each once. */
export function edgeCourse(segments: Float32Array): Vec3[] {
  const points: Vec3[] = [];
  for (let index = 0; index < segments.length / 3; index += 2) {
    if (index === 0) points.push(vecAt(segments, 0));
    points.push(vecAt(segments, index + 1));
  }
  return points;
}
