/*
 * Hollows a scan by way of triangles: its surface is meshed, the rooms are worked out as closed
 * meshes, and these are turned into solids and cut from the body in one operation. Directions and
 * thicknesses that can't be met fail before any meshing. A cut that fails, gives an invalid solid
 * or has a volume that doesn't add up is tried again with a wider spacing, and the step fails
 * after the last one.
 */
import { pointOf, type IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";
import { signedVolume } from "#foundation/geometry/triangles/mesh-volume.ts";
import { planarFaceRegions } from "#foundation/geometry/triangles/planar-regions.ts";
import { isInsideByRays } from "#foundation/geometry/triangles/tree/inside-by-rays.ts";
import { buildMeshSolidFaces } from "#kernel/exchange/mesh-solid/build-faces.ts";
import { compoundOf } from "#kernel/library/shapes.ts";
import { TESSELLATION_QUALITY } from "#kernel/meshes/mesh-tolerance.ts";
import type { BodyRecord } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { handOnMeshOrigin } from "#kernel/model/replace-shape.ts";
import { unlessLibraryFails } from "#kernel/model/unless-it-fails.ts";
import { booleanWithHistory } from "#kernel/operations/boolean.ts";
import { keyNewShapeBy } from "#kernel/operations/pieces/key-new-shape.ts";

import { isScan } from "../../is-scan.ts";
import { failForRoom } from "../hollow-solid.ts";
import { meshSolid, type MeshedSolid } from "../meshed-solid.ts";
import type { Hollowing } from "../read-shell.ts";
import type { ShellJob } from "../shell-job.ts";

import { roomsInScan } from "./rooms-in-scan.ts";

/** The library sometimes spoils one of the thousands of faces, and never the same with other triangles. */
const SPACINGS = [1, 1.1, 1.25];
/** How much of the solid's volume may be amiss. */
const VOLUME_TOLERANCE = 0.001;

/**
 * Hollows a scan that was converted to a solid; null for other bodies. The rooms in it are found by their distance from
 * the walls, and cut out.
 */
export function shellScan(job: ShellJob): BodyRecord | null {
  const { context, state, request } = job;
  const { thickness, outward } = job.options;
  const { fail } = context;
  const { solid, thicknesses } = request;
  if (!isScan(context, solid)) return null;
  if (outward) fail("Shell failed: the walls of a scan can only grow inwards");
  if (thicknesses.size > 0) fail("Shell failed: the walls of a scan can only have one thickness");
  // The mesh doesn't depend on the spacing, so one serves all attempts.
  const mesh = meshSolid(context, request, TESSELLATION_QUALITY.final);
  if (!mesh) return fail("Shell failed: the surface of this body has gaps; repair the mesh, and convert it again");
  for (const spacing of SPACINGS) {
    const rooms = roomsInScan(context, solid, mesh, thickness, spacing);
    if (rooms.length === 0) failForRoom(thickness);
    const shell = cutOut(job, rooms);
    if (!shell || !hasRooms(context, request, shell, rooms, thickness)) continue;
    // A hollow that is closed all round is still a valid result, so it is kept with a warning.
    // This is asked only of a cut that passed the checks, so failed attempts don't warn.
    if (!rooms.some((room) => reachesOut(room, mesh))) {
      state.warn(`The hollow has no opening: walls of ${thickness} mm close a face this small. Open a larger one`);
    }
    return shell;
  }
  return fail("Shell failed: the hollow could not be cut out of this scan; try a slightly different thickness");
}

/** Null where the library spoils the result. */
function cutOut(
  { context, state: { featureOrder }, body, options: { featureId } }: ShellJob,
  rooms: readonly IndexedMesh[],
): BodyRecord | null {
  const { oc, isSolidValid, nameResult } = context;
  const shapes = rooms.map((room) => buildMeshSolidFaces(oc, room, planarFaceRegions(room, false)).solid);
  return unlessLibraryFails(context, () => {
    const { shape, history } = booleanWithHistory(oc, "cut", body.shape, shapes, { simplify: false });
    if (!isSolidValid(shape)) return null;
    // All faces of all rooms start with the same key; the naming of the result below works from
    // there.
    const tool = keyNewShapeBy(context, compoundOf(oc, shapes), () => `${featureId}:inner`);
    // The faces of the rooms bound the shell from the other side: what is outside a room is the
    // material of the wall.
    const sources = [body, { ...tool, reversed: true }];
    const faces = nameResult(shape, history, sources, featureOrder, () => `${featureId}:new`);
    // The history may only be freed once the faces have been named from it.
    history.free();
    handOnMeshOrigin(context, body.shape, shape);
    return { ...body, shape, faces };
  });
}

/** What the rooms take away is their volume, less what of them lies outside the openings. */
function hasRooms(
  { volumeOf }: KernelContext,
  { solid, openFaces }: Hollowing,
  shell: BodyRecord,
  rooms: readonly IndexedMesh[],
  thickness: number,
): boolean {
  const opened = solid.faces.reduce((sum, { area }, face) => sum + (openFaces.has(face) ? area : 0), 0);
  const whole = volumeOf(solid.shape);
  // For example, a solid of 1000 with rooms of 600, of which 10 lie outside, leaves a shell of
  // 410: 410 - 1000 + 600 = 10.
  const outside = volumeOf(shell.shape) - whole + rooms.reduce((sum, room) => sum + signedVolume(room), 0);
  const slack = VOLUME_TOLERANCE * whole;
  // Less than nothing would mean that more was taken away than the rooms hold. The upper limit is
  // a layer one thickness high on the opened faces, as rooms reach out by less than that; a cut
  // that left a room filled goes beyond it if the room is larger than this layer.
  return outside > -slack && outside < opened * thickness + slack;
}

/**
 * One corner outside the skin is enough. Rooms keep away from the walled faces, so they can only
 * get out through an opening.
 */
function reachesOut(room: IndexedMesh, { skin }: MeshedSolid): boolean {
  for (let vertex = 0; 3 * vertex < room.positions.length; vertex++) {
    if (!isInsideByRays(skin, ...pointOf(room, vertex))) return true;
  }
  return false;
}
