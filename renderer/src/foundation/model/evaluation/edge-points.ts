import type { Vec3 } from "#foundation/basics/math/vec3.ts";

export const edgePoint = (segments: Float32Array, index: number): Vec3 => [
  segments[3 * index] ?? 0,
  segments[3 * index + 1] ?? 0,
  segments[3 * index + 2] ?? 0,
];

/** The first and the last point of an edge; equal when it is closed. */
export const edgeEnds = (segments: Float32Array): readonly [Vec3, Vec3] => [
  edgePoint(segments, 0),
  edgePoint(segments, segments.length / 3 - 1),
];

/** Where the pieces of an edge begin and end; where two meet, the point comes twice. */
export const edgePoints = (segments: Float32Array): readonly Vec3[] =>
  Array.from({ length: segments.length / 3 }, (_, index) => edgePoint(segments, index));
