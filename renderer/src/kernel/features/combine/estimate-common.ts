import { withArena } from "#kernel/library/arena.ts";
import { mergeFaceMeshes } from "#kernel/meshes/merge-face-meshes.ts";
import { meshTolerance, TESSELLATION_QUALITY } from "#kernel/meshes/mesh-tolerance.ts";
import { tessellateFaces } from "#kernel/meshes/tessellate-faces.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";

/** The volume that two shapes share, and how far it may be off. */
export interface CommonEstimate {
  readonly volume: number;
  readonly error: number;
}

/** Goes by meshes, whose booleans are never wrong by more than the meshes are; nothing where one isn't closed. */
export function estimateCommon(
  { oc, triangulate, commonVolume, topologyOf, diagonalOf, isFailure }: KernelContext,
  a: NamedShape,
  b: NamedShape,
): CommonEstimate | undefined {
  const tolerance = meshTolerance(Math.min(diagonalOf(a.shape), diagonalOf(b.shape)), TESSELLATION_QUALITY.final);
  const meshOf = ({ shape, faces }: NamedShape) => {
    const topology = topologyOf(shape);
    return mergeFaceMeshes(withArena(() => tessellateFaces(oc, triangulate, topology, faces, [], tolerance)).meshes);
  };
  try {
    const volume = commonVolume(meshOf(a), meshOf(b));
    return volume === null ? undefined : { volume, error: 2 * tolerance.linear * Math.min(areaOf(a), areaOf(b)) };
  } catch (error) {
    if (isFailure(error)) throw error;
    return undefined;
  }
}

const areaOf = ({ faces }: NamedShape): number => faces.reduce((sum, { area }) => sum + area, 0);
