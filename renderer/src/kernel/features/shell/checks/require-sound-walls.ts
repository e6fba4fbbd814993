import { vecDot, vecMean, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { isClosedMesh } from "#foundation/geometry/triangles/is-closed-mesh.ts";
import { isInsideByRays } from "#foundation/geometry/triangles/tree/inside-by-rays.ts";
import { closestOnTree, isNearTree } from "#foundation/geometry/triangles/tree/tree-closest.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import { solidsOf } from "#kernel/library/shapes.ts";
import type { FaceMesh } from "#kernel/meshes/face-mesh.ts";
import { mergeFaceMeshes } from "#kernel/meshes/merge-face-meshes.ts";
import { TESSELLATION_QUALITY, type MeshQuality } from "#kernel/meshes/mesh-tolerance.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";

import { failForRoom } from "../hollow-solid.ts";
import { meshSolid, type MeshedSolid } from "../meshed-solid.ts";
import type { Hollowing } from "../read-shell.ts";
import type { WallOptions } from "../shell-job.ts";

import { isClearlySound } from "./is-clearly-sound.ts";
import { partsOfMesh, trianglesOf } from "./parts-of-mesh.ts";
import { placeBehind } from "./room-for-walls.ts";

/** Nobody looks at these meshes, so neighbouring triangles may turn by much. */
const ONLY_PLACES: MeshQuality = { ...TESSELLATION_QUALITY.final, angular: 0.5 };
/** Between the places that are looked at, in thicknesses. */
const SPACING = 3;
/** Where the room behind a wall is looked for, in thicknesses. */
const BEYOND_WALL = 1.25;

/** Fails unless the shell holds together and its walls are as asked. */
export function requireSoundWalls(
  context: KernelContext,
  request: Hollowing,
  shell: NamedShape,
  { thickness, outward }: Pick<WallOptions, "thickness" | "outward">,
): void {
  const { oc } = context;
  if (solidsOf(oc, shell.shape).length > solidsOf(oc, request.solid.shape).length) failForPieces();
  if (!hasSoundWalls(context, request, shell, { thickness, outward })) failForRoom(thickness);
}

export function failForPieces(): never {
  throw new FeatureError("Shell failed: the walls would not hold together without these faces; open others");
}

/**
 * Whether the walls are there along all walled faces, nowhere thinner, and with room behind them, as far as meshes tell.
 * The library may lose walls or a part of the room, run one wall through another or let one stand out of an opening, and
 * call the result valid.
 */
function hasSoundWalls(
  context: KernelContext,
  request: Hollowing,
  result: NamedShape,
  options: Pick<WallOptions, "thickness" | "outward">,
): boolean {
  const { outward } = options;
  const thicknesses = [options.thickness, ...request.thicknesses.values()];
  const thickness = Math.min(...thicknesses);
  const before = meshSolid(context, request, ONLY_PLACES);
  if (!before) return true;
  const after = meshSolid(context, { solid: result, openFaces: new Set() }, ONLY_PLACES, { ...before, ...request });
  // Gaps in meshes can be joined, but not always: only a solid that has some may get others.
  if (!after || (isWhole(before) && !isWhole(after))) return false;
  const { skin, opened } = before;
  // On cones, meshes stray further than they were asked to.
  const error = before.error + after.error;
  if (thickness < 2 * error) return true;
  const openings = outward ? request.solid.faces.filter((_, index) => request.openFaces.has(index)) : [];
  const isOnRim = (place: Vec3) =>
    openings.some(({ normal, centroid }) => normal && Math.abs(vecDot(vecSub(place, centroid), normal)) < error);
  const walled = before.faces.filter((_, index) => !request.openFaces.has(index));
  const longest = SPACING * thickness;
  // What both have is where it should be.
  const [lost, made] = [without(walled, after.faces), without(after.faces, before.faces)];
  for (const part of partsOfMesh(mergeFaceMeshes(lost), longest))
    if (!isNearTree(after.skin, ...vecMean(part), error)) return false;
  const limits = { distance: thickness - error, longest, outward };
  const unclear = made.filter((face) => !isClearlySound(face, before, request, limits));
  for (const part of partsOfMesh(mergeFaceMeshes(unclear), longest)) {
    const place = vecMean(part);
    if (isNearTree(skin, ...place, error)) continue;
    if (isInsideByRays(skin, ...place) === outward) return false;
    const foot = closestOnTree(before.walled, ...place, thickness - error);
    // A wall ends where an opening bends away from its face.
    if (foot && !isNearTree(opened, ...foot.point, thickness / 2) && !isOnRim(place)) return false;
  }
  // Meshes mustn't make what lies within a thin wall look free.
  const depth = BEYOND_WALL * Math.max(...thicknesses) + 2 * error;
  return !walled.some((face) => isFilledBehind(face, { before, after, depth: outward ? -depth : depth, error }));
}

const isWhole = ({ faces }: MeshedSolid): boolean => isClosedMesh(mergeFaceMeshes(faces));

function without<Item>(items: readonly Item[], others: readonly Item[]): readonly Item[] {
  const left = new Set(others);
  return items.filter((item) => !left.has(item));
}

/** Whether there is none of the room that the walls leave at that depth behind the face. */
function isFilledBehind(
  face: FaceMesh,
  { before, after, depth, error }: { before: MeshedSolid; after: MeshedSolid; depth: number; error: number },
): boolean {
  const isFree = (place: Vec3) => !isNearTree(before.walled, ...place, Math.abs(depth) - error);
  const isInRoom = (place: Vec3) => !isInsideByRays(after.skin, ...place);
  // Mostly the first place shows the room.
  for (const triangle of trianglesOf(face)) {
    const place = placeBehind(triangle, depth);
    if (isFree(place) && isInRoom(place)) return false;
  }
  let count = 0;
  for (const part of partsOfMesh(face, Math.abs(depth))) {
    const place = placeBehind(part, depth);
    if (!isFree(place)) continue;
    if (isInRoom(place)) return false;
    count++;
  }
  // Walls that run into a sharp corner may reach a single one.
  return count > 1;
}
