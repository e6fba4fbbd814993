import type { MeshTolerance } from "./mesh-tolerance.ts";
import type { Polyline } from "./polyline.ts";

export interface Triangles {
  readonly positions: Float32Array;
  /** One for each position, outward. */
  readonly normals: Float32Array;
  readonly indices: Uint32Array;
}

export interface FaceMesh extends Triangles {
  /** The tolerance that was asked for: what the library reports is what it reached, which is 0 on every plane. */
  readonly tolerance: MeshTolerance;
  /** Where the triangles end, for each edge of the face in the order of the topology index. */
  readonly borders: readonly Polyline[];
  /** Whether it was made from its borders, which others decided. */
  readonly isFromBorders?: boolean;
}
