import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { SurfaceKind } from "#foundation/model/references/face-and-edge-refs.ts";

/** What makes two faces geometrically the same one. */
export type FaceIdentity =
  | { readonly type: "plane"; readonly normal: Vec3; readonly offset: number }
  | {
      readonly type: "cylinder";
      readonly axis: Vec3;
      /** The point of the axis nearest the world's origin. */
      readonly point: Vec3;
      readonly radius: number;
      /** The outside of a shaft, not the inside of a hole. */
      readonly convex: boolean;
    }
  | {
      readonly type: "other";
      readonly kind: Exclude<SurfaceKind, "plane" | "cylinder">;
      readonly centroid: Vec3;
      readonly area: number;
    };

export interface FaceGeometry {
  readonly surface: SurfaceKind;
  readonly id: FaceIdentity;
  /** Outward; only planes have one. */
  readonly normal: Vec3 | null;
  readonly centroid: Vec3;
  readonly area: number;
}

export interface FaceName {
  readonly key: string;
  /** Keys of faces that merged into this one. */
  readonly aliases: readonly string[];
}

/** One face of a body, at the position that the face has in the body's topology index. */
export interface FaceRecord extends FaceGeometry, FaceName {}
