import type { BodyMesh, ResultFace } from "./result-body.ts";
import type { Bounds } from "./visible-bounds.ts";

const known = new WeakMap<ResultFace, Bounds>();

/** The box around a face's triangles; null without any. */
export function faceBounds({ positions, indices }: BodyMesh, face: ResultFace): Bounds | null {
  const before = known.get(face);
  if (before) return before;
  const corners = indices.subarray(3 * face.triangleStart, 3 * (face.triangleStart + face.triangleCount));
  const bounds = boundsOfCoordinates(positions, corners);
  if (bounds) known.set(face, bounds);
  return bounds;
}

/** Around the points of x y z x y z…, or around those that are named. */
export function boundsOfCoordinates(coordinates: ArrayLike<number>, named?: Uint32Array): Bounds | null {
  const count = named ? named.length : coordinates.length / 3;
  if (count === 0) return null;
  const min: [number, number, number] = [Infinity, Infinity, Infinity];
  const max: [number, number, number] = [-Infinity, -Infinity, -Infinity];
  for (let at = 0; at < count; at += 1) {
    const start = 3 * (named?.[at] ?? at);
    for (const axis of [0, 1, 2] as const) {
      const value = coordinates[start + axis] ?? 0;
      min[axis] = Math.min(min[axis], value);
      max[axis] = Math.max(max[axis], value);
    }
  }
  return { min, max };
}
