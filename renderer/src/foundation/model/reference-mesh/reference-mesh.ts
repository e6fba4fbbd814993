import { vecAdd, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";

import type { Provenance } from "../provenance/provenance.ts";

export interface MeshArrays {
  readonly positions: Float32Array;
  readonly normals: Float32Array;
  readonly indices: Uint32Array;
}

export interface MeshTranslation {
  readonly dx: number;
  readonly dy: number;
  readonly dz: number;
}

/** A triangle mesh kept beside the history: shown, measured and compared, but never evaluated. */
export interface ReferenceMesh extends MeshArrays {
  readonly id: string;
  readonly name: string;
  /** Empty for generated meshes. */
  readonly fileName: string;
  /** The bounding box before the translation. */
  readonly min: Vec3;
  readonly max: Vec3;
  readonly transform: MeshTranslation;
  readonly hidden: boolean;
  readonly color?: string;
  readonly provenance?: Provenance;
  /** Set on a mesh that a step generates: it is rebuilt by that step and never saved. */
  readonly derivedFrom?: string;
}

/** Whether both records share their arrays, as before and after a change of name, colour or place. */
export const sameArrays = (a: MeshArrays, b: MeshArrays): boolean =>
  a.positions === b.positions && a.normals === b.normals && a.indices === b.indices;

/** Where the mesh stands, with its size along each axis. */
export function referenceMeshBounds({ min, max, transform }: ReferenceMesh): {
  readonly min: Vec3;
  readonly max: Vec3;
  readonly size: Vec3;
} {
  const shift: Vec3 = [transform.dx, transform.dy, transform.dz];
  return { min: vecAdd(min, shift), max: vecAdd(max, shift), size: vecSub(max, min) };
}
