import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { EdgeCurveKind } from "#foundation/model/references/face-and-edge-refs.ts";

interface RoundSurface {
  /** A cone's starts at its apex and points to the wider end; a sphere's and a torus's start at the centre. */
  readonly axis: { readonly origin: Vec3; readonly dir: Vec3 };
  /** Of a torus the large one; of a cone that near one end of the face. */
  readonly radius: number;
  /** The face looks towards its axis or centre, as the wall of a hole does. */
  readonly inward: boolean;
}

export type BrepSurface =
  | { readonly surface: "plane"; readonly normal: Vec3; readonly point: Vec3 }
  | ({ readonly surface: "cylinder" } & RoundSurface)
  | ({ readonly surface: "cone"; readonly apex: Vec3; readonly halfAngle: number } & RoundSurface)
  | ({ readonly surface: "sphere"; readonly center: Vec3 } & RoundSurface)
  | ({ readonly surface: "torus"; readonly center: Vec3; readonly minorRadius: number } & RoundSurface)
  | { readonly surface: "other" };

export interface BrepLoop {
  readonly edges: readonly number[];
  readonly reversed: readonly boolean[];
  readonly outer: boolean;
}

export type BrepFaceEntry = BrepSurface & {
  readonly index: number;
  readonly key: string;
  readonly area: number;
  readonly centroid: Vec3;
  /** 2π for a face that goes all the way round. */
  readonly uSpan: number;
  /** The outer one first. */
  readonly loops: readonly BrepLoop[];
};

export interface BrepEdgeEntry {
  readonly index: number;
  readonly key: string;
  readonly curve: EdgeCurveKind;
  readonly start: Vec3;
  readonly end: Vec3;
  readonly mid: Vec3;
  readonly length: number;
  readonly closed: boolean;
  readonly faces: readonly number[];
  readonly convexity: "free" | "seam" | "smooth" | "convex" | "concave";
  /** Between the normals of its two faces, in degrees. */
  readonly angle: number;
  readonly dir?: Vec3;
  readonly circle?: { readonly center: Vec3; readonly axis: Vec3; readonly radius: number };
}

/** A body's faces and edges as plain records, under the keys that steps refer to them by. */
export interface BrepBodyIndex {
  readonly bodyId: string;
  readonly volume: number;
  readonly min: Vec3;
  readonly max: Vec3;
  readonly faces: readonly BrepFaceEntry[];
  readonly edges: readonly BrepEdgeEntry[];
  readonly ms: number;
}
