import type { MeshTolerance } from "./mesh-tolerance.ts";

export interface Triangles {
  readonly positions: Float32Array;
  /** One for each position, outward. */
  readonly normals: Float32Array;
  readonly indices: Uint32Array;
}

/** The straight pieces of an edge in order: pairs of points, six numbers each. None at the tip of a cone. */
export type Polyline = Float32Array;

export interface FaceMesh extends Triangles {
  /** The tolerance that was asked for: what the library reports is what it reached, which is 0 on every plane. */
  readonly tolerance: MeshTolerance;
  /** Where the triangles end, for each edge of the face in the order of the topology index. */
  readonly borders: readonly Polyline[];
}

export const isSamePolyline = (a: Polyline, b: Polyline | undefined): boolean =>
  a === b || (a.length === b?.length && a.every((value, index) => value === b[index]));
