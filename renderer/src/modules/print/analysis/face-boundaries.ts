/*
 * Collects the segments along which two faces meet and tells whether a point lies near them.
 * Segments are filed by pair of faces as the edge check reports them, so a query knows only the
 * edges added before it.
 */
import { clamp } from "#foundation/basics/math/clamp.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { WeldedMesh } from "#foundation/geometry/triangles/weld-mesh.ts";

/**
 * Gives each pair its own number whatever the order: 2 and 5 make 15 + 2 = 17 either way.
 */
const pairOf = (a: number, b: number): number => {
  const high = Math.max(a, b);
  return (high * (high + 1)) / 2 + Math.min(a, b);
};

/** Where the faces of a body meet. */
export class FaceBoundaries {
  readonly #welded: WeldedMesh;
  readonly #triangleFaces: Uint32Array;
  /** For a pair of faces, two welded vertices for each segment. */
  readonly #segments = new Map<number, number[]>();

  constructor(welded: WeldedMesh, triangleFaces: Uint32Array) {
    this.#welded = welded;
    this.#triangleFaces = triangleFaces;
  }

  /** Takes the shared edges of the welded mesh, as `meshEdgeCheck` finds them. */
  readonly addEdge = (low: number, high: number, triangleA: number, triangleB: number): void => {
    const a = this.#faceOf(triangleA);
    const b = this.#faceOf(triangleB);
    if (a === b) return;
    const known = this.#segments.get(pairOf(a, b));
    if (known) known.push(low, high);
    else this.#segments.set(pairOf(a, b), [low, high]);
  };

  /**
   * False for faces that share no segment; a point exactly at the radius is not near.
   */
  isNear(point: Vec3, faceA: number, faceB: number, radius: number): boolean {
    const ends = this.#segments.get(pairOf(faceA, faceB)) ?? [];
    for (let at = 0; at < ends.length; at += 2) {
      if (this.#squaredDistance(point, 3 * (ends[at] ?? 0), 3 * (ends[at + 1] ?? 0)) < radius * radius) return true;
    }
    return false;
  }

  /**
   * Faces are listed by the triangles of the source mesh, so a welded triangle must first be
   * traced back to its source.
   */
  #faceOf(weldedTriangle: number): number {
    return this.#triangleFaces[this.#welded.sourceTriangles[weldedTriangle] ?? 0] ?? 0;
  }

  #squaredDistance(point: Vec3, from: number, to: number): number {
    const { positions } = this.#welded;
    let [span, reach, offset] = [0, 0, 0];
    for (let axis = 0; axis < 3; axis++) {
      const start = positions[from + axis] ?? 0;
      const along = (positions[to + axis] ?? 0) - start;
      const towards = (point[axis] ?? 0) - start;
      span += along * along;
      reach += along * towards;
      offset += towards * towards;
    }
    // Keeps the nearest point between the two ends; a segment without length counts as its start.
    const share = span > 0 ? clamp(reach / span, 0, 1) : 0;
    // The squared length of `towards - share * along`, multiplied out. For a segment of length 2
    // and a point 1 mm beside its middle: 2 − 2 · 0.5 · 2 + 0.25 · 4 = 1.
    return offset - 2 * share * reach + share * share * span;
  }
}
