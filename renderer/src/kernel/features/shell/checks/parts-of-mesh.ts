/*
 * Walks through the triangles of a mesh, cutting long ones into smaller parts. Both generators
 * work lazily, so a caller that stops early saves the remaining work.
 */
import { vecDistance } from "#foundation/basics/math/vec3.ts";
import { triangleCount, triangleOf, type IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";
import { halvesOfTriangle } from "#foundation/geometry/triangles/tree/halves-of-triangle.ts";
import type { Triangle } from "#foundation/geometry/triangles/tree/triangle-distance.ts";

/**
 * For the whole mesh, not for each triangle. Once it is reached, long triangles come out as they
 * are, so callers can't rely on the length.
 */
const MOST_PARTS = 20_000;

/** The triangles, halved until none is longer than that, as long as they don't get too many. */
export function* partsOfMesh(mesh: IndexedMesh, longest: number): Generator<Triangle> {
  let count = triangleCount(mesh);
  const waiting: Triangle[] = [];
  for (const triangle of trianglesOf(mesh)) {
    // The stack holds parts of one triangle at a time, which keeps it short.
    waiting.push(triangle);
    for (let part = waiting.pop(); part; part = waiting.pop()) {
      if (count < MOST_PARTS && lengthOf(part) > longest) {
        waiting.push(...halvesOfTriangle(part));
        // Two halves replace one part, so the total grows by one.
        count++;
      } else yield part;
    }
  }
}

export function* trianglesOf(mesh: IndexedMesh): Generator<Triangle> {
  for (let triangle = 0; triangle < triangleCount(mesh); triangle++) yield triangleOf(mesh, triangle);
}

/**
 * The longest side, so that slivers with little area are halved too.
 */
export const lengthOf = ([a, b, c]: Triangle): number =>
  Math.max(vecDistance(a, b), vecDistance(b, c), vecDistance(c, a));
