import { vecCross, vecDot, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { boxAround, boxOfParts, type Box3 } from "#foundation/geometry/box3.ts";
import type { Triangle } from "#foundation/geometry/triangles/tree/triangle-distance.ts";
import type { TriangleMesh } from "#foundation/geometry/triangles/weld-mesh.ts";

/** A triangle that stands for a piece of a face. */
export interface Facet {
  readonly corners: Triangle;
  readonly box: Box3;
  /** Zero for a triangle without area. */
  readonly normal: Vec3;
  readonly area: number;
  readonly face: number;
  /** How far the face may be from it; 0 for planes. */
  readonly dev: number;
}

/** All facets of a body, as numbers. */
export interface Facets extends TriangleMesh {
  /** For each triangle, as are those below. */
  readonly faces: Uint32Array;
  readonly devs: Float64Array;
}

export function facetOf({ positions, indices, faces, devs }: Facets, at: number): Facet {
  const cornerAt = (corner: number): Vec3 => {
    const from = 3 * (indices[3 * at + corner] ?? 0);
    return [positions[from] ?? 0, positions[from + 1] ?? 0, positions[from + 2] ?? 0];
  };
  const corners = [cornerAt(0), cornerAt(1), cornerAt(2)] as const;
  const cross = vecCross(vecSub(corners[1], corners[0]), vecSub(corners[2], corners[0]));
  const length = Math.sqrt(vecDot(cross, cross));
  return {
    corners,
    box: boxAround(corners),
    normal: vecScale(cross, 1 / (length || 1)),
    area: length / 2,
    face: faces[at] ?? 0,
    dev: devs[at] ?? 0,
  };
}

/** The facets of one face, which follow one another. */
export class FacetRun {
  readonly length: number;
  readonly #start: number;
  readonly #facetAt: (at: number) => Facet;
  #knownBox: Box3 | undefined;

  constructor(facetAt: (at: number) => Facet, start: number, length: number) {
    this.#facetAt = facetAt;
    this.#start = start;
    this.length = length;
  }

  at(index: number): Facet {
    return this.#facetAt(this.#start + index);
  }

  all(): readonly Facet[] {
    return Array.from({ length: this.length }, (_, index) => this.at(index));
  }

  get box(): Box3 {
    return (this.#knownBox ??= boxOfParts(this.all()));
  }
}
