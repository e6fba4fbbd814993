import type { EvaluationQuality } from "#kernel/protocol/messages.ts";

/** How far a mesh may stray from the exact surface. */
export interface MeshTolerance {
  /** In millimetres. */
  readonly linear: number;
  /** In radians, between neighbouring triangles. */
  readonly angular: number;
}

export interface MeshQuality {
  /** The linear tolerance as a share of the body's diagonal. */
  readonly relative: number;
  readonly min: number;
  readonly max: number;
  readonly angular: number;
}

export type QualityTable = Readonly<Record<EvaluationQuality, MeshQuality>>;

export const TESSELLATION_QUALITY: QualityTable = {
  final: { relative: 5e-4, min: 0.005, max: 0.2, angular: 0.15 },
  preview: { relative: 2e-3, min: 0.02, max: 0.5, angular: 0.35 },
};

/** Goes by powers of two, so that a body that grows a little keeps its tolerance and the meshes of its faces. */
export function meshTolerance(diagonal: number, { relative, min, max, angular }: MeshQuality): MeshTolerance {
  const wanted = Math.min(max, Math.max(min, diagonal * relative));
  return affordableTolerance({ linear: Math.max(min, 2 ** Math.floor(Math.log2(wanted))), angular }, diagonal);
}

/** As a share of the diagonal; it takes effect on bodies of more than a metre. */
const FINEST_SHARE = 5e-6;

/** A body of kilometres, which a typing error makes, would fill the memory at the tolerance of a printed one. */
export const affordableTolerance = (asked: MeshTolerance, diagonal: number): MeshTolerance =>
  Number.isFinite(diagonal) && asked.linear < diagonal * FINEST_SHARE
    ? { ...asked, linear: 2 ** Math.ceil(Math.log2(diagonal * FINEST_SHARE)) }
    : asked;

export const isSameTolerance = (a: MeshTolerance, b: MeshTolerance): boolean =>
  a.linear === b.linear && a.angular === b.angular;

export const isAsFineAs = (mesh: MeshTolerance, asked: MeshTolerance): boolean =>
  mesh.linear <= asked.linear && mesh.angular <= asked.angular;
