import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import type { SurfaceKind } from "../references/face-and-edge-refs.ts";

import type { EdgeGeometry } from "./edge-geometry.ts";

export interface BodyMesh {
  /** x y z for each vertex, in millimetres. */
  readonly positions: Float32Array;
  readonly normals: Float32Array;
  /** Three for each triangle. */
  readonly indices: Uint32Array;
  /** For each triangle the index of its face. */
  readonly triangleFaces: Uint32Array;
}

export interface ResultFace {
  readonly key: string;
  /** Former keys that still name this face. */
  readonly aliases: readonly string[];
  /** The copied bodies that it came with, where those number the faces of its name. */
  readonly copies?: readonly string[];
  readonly surface: SurfaceKind;
  readonly normal: Vec3 | null;
  readonly centroid: Vec3;
  readonly area: number;
  readonly triangleStart: number;
  readonly triangleCount: number;
  readonly edgeIndices: readonly number[];
  readonly adjacentFaces: number;
}

export interface ResultEdge extends EdgeGeometry {
  readonly key: string;
  readonly faceIndices: readonly number[];
  /** Pairs of points, six numbers each: the straight pieces of the edge's polyline in order. */
  readonly segments: Float32Array;
}

export interface FaceStyle {
  readonly color?: string;
  readonly material?: string;
}

/** Set on a body that is a placed copy of another one. */
export interface BodyInstance {
  readonly featureId: string;
  readonly index: number;
  readonly sourceBodyId: string;
  /** Column-major, 16 numbers. */
  readonly placement: readonly number[];
}

export interface ResultBody {
  readonly id: string;
  readonly name: string;
  /** "#RRGGBB". */
  readonly color: string;
  readonly createdBy: string;
  /** Equal ids mean identical mesh arrays and edge polylines. */
  readonly meshId?: string;
  readonly min: Vec3;
  readonly max: Vec3;
  /** In cubic millimetres. */
  readonly volume: number;
  readonly valid: boolean;
  readonly mesh: BodyMesh;
  readonly faces: readonly ResultFace[];
  readonly edges: readonly ResultEdge[];
  /** Where the body stood in the imported file's structure. */
  readonly itemPath?: readonly string[];
  readonly faceStyles?: Readonly<Record<string, FaceStyle>>;
  readonly instance?: BodyInstance;
  /** Only on its way between the threads: the arrays were left out, since the receiver holds them. */
  readonly meshRef?: boolean;
}
