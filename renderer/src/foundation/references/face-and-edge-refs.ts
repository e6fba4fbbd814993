import type { Vec3 } from "../math/vec3.ts";

export const SURFACE_KINDS = ["plane", "cylinder", "cone", "sphere", "torus", "other"] as const;
export type SurfaceKind = (typeof SURFACE_KINDS)[number];

export const EDGE_CURVE_KINDS = ["line", "circle", "ellipse", "other"] as const;
export type EdgeCurveKind = (typeof EDGE_CURVE_KINDS)[number];

/** What a face looked like when it was referred to; finds it again when its key is gone. */
export interface FaceSignature {
  readonly surface: SurfaceKind;
  /** Only planes have one. */
  readonly normal: Vec3 | null;
  readonly centroid: Vec3;
  readonly area: number;
  readonly adjacentFaces: number;
}

export interface FaceRef {
  readonly bodyId: string;
  /** The kernel's name of the face; opaque text outside the kernel. */
  readonly key: string;
  readonly signature: FaceSignature;
}

export interface EdgeSignature {
  readonly curve: EdgeCurveKind;
  readonly midpoint: Vec3;
  readonly length: number;
  /** Only lines have one. */
  readonly direction: Vec3 | null;
}

export interface EdgeRef {
  readonly bodyId: string;
  readonly key: string;
  readonly signature: EdgeSignature;
}
