/*
 * Computes axis-aligned boxes from flat coordinate lists, either over all points or over those
 * that an index list names. A face's box is computed once and then remembered.
 */
import type { BodyMesh, ResultFace } from "./result-body.ts";
import type { Bounds } from "./visible-bounds.ts";

/**
 * Keyed by the face object alone, so a face must come with the same mesh each time; a moved face
 * is a new object and gets its own box.
 */
const known = new WeakMap<ResultFace, Bounds>();

/** The box around a face's triangles; null without any. */
export function faceBounds({ positions, indices }: BodyMesh, face: ResultFace): Bounds | null {
  const before = known.get(face);
  if (before) return before;
  // A start of 2 and a count of 3 give the indices from 6 up to, not including, 15.
  const corners = indices.subarray(3 * face.triangleStart, 3 * (face.triangleStart + face.triangleCount));
  const bounds = boundsOfCoordinates(positions, corners);
  if (bounds) known.set(face, bounds);
  return bounds;
}

/** Around the points of x y z x y z…, or around those that are named. */
export function boundsOfCoordinates(coordinates: ArrayLike<number>, named?: Uint32Array): Bounds | null {
  const count = named ? named.length : coordinates.length / 3;
  // Without this, the infinite starting values would be returned as a box.
  if (count === 0) return null;
  let minX = Infinity;
  let minY = Infinity;
  let minZ = Infinity;
  let maxX = -Infinity;
  let maxY = -Infinity;
  let maxZ = -Infinity;
  for (let at = 0; at < count; at += 1) {
    const start = 3 * (named?.[at] ?? at);
    const x = coordinates[start] ?? 0;
    const y = coordinates[start + 1] ?? 0;
    const z = coordinates[start + 2] ?? 0;
    minX = Math.min(minX, x);
    minY = Math.min(minY, y);
    minZ = Math.min(minZ, z);
    maxX = Math.max(maxX, x);
    maxY = Math.max(maxY, y);
    maxZ = Math.max(maxZ, z);
  }
  return { min: [minX, minY, minZ], max: [maxX, maxY, maxZ] };
}
