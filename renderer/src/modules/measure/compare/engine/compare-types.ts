import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";

export interface CompareOptions {
  /** Millimetres. */
  readonly tolerance: number;
  /** Random points on each surface. */
  readonly samples?: number;
  /** Voxels along the longest side; 0 leaves the overlap of the volumes out. */
  readonly iouResolution?: number;
  readonly seed?: number;
  /** The longest edge of the heat meshes; "auto" goes by the size of the model, and 0 leaves them as they are. */
  readonly heatEdge?: "auto" | number;
  /** The mesh on which the body's deviations are wanted: the one that is shown. */
  readonly bodyHeatmap?: IndexedMesh;
  readonly meshHeatmap?: boolean;
  /** For partial scans: only the mesh is held against the body. */
  readonly scanMode?: boolean;
}

export type CompareProgress = (fraction: number, label: string) => void;

/** One surface against the other. Positive means that the body has material which the mesh has not. */
export interface DeviationStats {
  /** Over the samples, the vertices and the middles of the triangles; all else is over the samples alone. */
  readonly max: number;
  readonly maxSigned: number;
  readonly maxAt: Vec3;
  readonly mean: number;
  readonly rms: number;
  readonly p95: number;
  readonly meanSigned: number;
  /** The share within the tolerance. */
  readonly within: number;
  readonly samples: number;
}

export interface CompareResult {
  readonly tolerance: number;
  readonly bodyToMesh: DeviationStats;
  readonly meshToBody: DeviationStats;
  readonly hausdorff: number;
  /** The common volume as a share of the joint one. */
  readonly iou: number | null;
  readonly iouVoxel: number | null;
  /** Why there is no `iou`. */
  readonly iouNote?: string;
  readonly bodyVolume: number;
  readonly meshVolume: number;
  /** From 0 to 100. */
  readonly score: number;
  readonly pass: boolean;
  readonly scanMode?: true;
  /** The share of the body that the scan covers. */
  readonly coverage?: number;
  readonly bodyClosed: boolean;
  readonly meshClosed: boolean;
  /** For the vertices of the heat mesh or, without one, of the mesh that was given. */
  readonly bodyVertexDeviation?: Float32Array;
  readonly meshVertexDeviation?: Float32Array;
  readonly bodyHeatMesh?: IndexedMesh;
  readonly meshHeatMesh?: IndexedMesh;
  readonly timingsMs: Readonly<Record<"bvh" | "bodyToMesh" | "meshToBody" | "heatmap" | "iou", number>>;
}
