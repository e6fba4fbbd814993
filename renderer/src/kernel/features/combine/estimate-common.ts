import { withArena } from "#kernel/library/arena.ts";
import { mergeFaceMeshes } from "#kernel/meshes/merge-face-meshes.ts";
import { meshTolerance, TESSELLATION_QUALITY, type MeshTolerance } from "#kernel/meshes/mesh-tolerance.ts";
import { tessellateFaces } from "#kernel/meshes/tessellate-faces.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { unlessLibraryFails } from "#kernel/model/unless-it-fails.ts";

/** What is known of the volume that two shapes share. */
export interface CommonEstimate {
  /** False where one of the shapes has no closed mesh: then nothing is known. */
  readonly isKnown: () => boolean;
  /** Whether they can't share that volume. */
  readonly refutes: (volume: number) => boolean;
}

/**
 * Goes by meshes, whose booleans are never wrong by more than the meshes are. Nearly every right result agrees with rough
 * ones as closely as fine ones could tell, and those take several times as long.
 */
export function estimateCommon(context: KernelContext, a: NamedShape, b: NamedShape): CommonEstimate {
  const diagonal = Math.min(context.diagonalOf(a.shape), context.diagonalOf(b.shape));
  const fine = meshTolerance(diagonal, TESSELLATION_QUALITY.final);
  const error = 2 * fine.linear * Math.min(areaOf(a), areaOf(b));
  const estimates = new Map<MeshTolerance, number | null>();
  const estimate = (tolerance: MeshTolerance): number | null => {
    const known = estimates.get(tolerance);
    if (known !== undefined) return known;
    const volume = commonVolumeOf(context, a, b, tolerance);
    estimates.set(tolerance, volume);
    return volume;
  };
  const isNear = (volume: number, estimated: number | null) =>
    estimated !== null && Math.abs(volume - estimated) <= error;
  const rough = meshTolerance(diagonal, TESSELLATION_QUALITY.preview);
  return {
    isKnown: () => estimate(fine) !== null,
    refutes: (volume) => !isNear(volume, estimate(rough)) && estimate(fine) !== null && !isNear(volume, estimate(fine)),
  };
}

function commonVolumeOf(context: KernelContext, a: NamedShape, b: NamedShape, tolerance: MeshTolerance): number | null {
  const { oc, triangulate, topologyOf } = context;
  const meshOf = ({ shape, faces }: NamedShape) => {
    const topology = topologyOf(shape);
    return mergeFaceMeshes(withArena(() => tessellateFaces(oc, triangulate, topology, faces, [], tolerance)).meshes);
  };
  return unlessLibraryFails(context, () => context.commonVolume(meshOf(a), meshOf(b)));
}

const areaOf = ({ faces }: NamedShape): number => faces.reduce((sum, { area }) => sum + area, 0);
