import { stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";
import type { BodyRecord } from "#kernel/model/evaluation-state.ts";
import type { NamedShape } from "#kernel/model/kernel-context.ts";
import { unlessStepFails } from "#kernel/model/unless-it-fails.ts";
import { numberFaceNames } from "#kernel/naming/name-faces.ts";
import { filletOrChamferWithHistory } from "#kernel/operations/fillet-chamfer.ts";

import { requireSoundWalls } from "../checks/require-sound-walls.ts";
import { requireHollow } from "../hollow-solid.ts";
import type { ShellJob } from "../shell-job.ts";
import { marksOf } from "../small-edges/edit-hollowing.ts";
import { wallOrOpeningKey } from "../wall-key.ts";

import { hasFadingCorner } from "./duct.ts";
import { footedDuctOf, type FootedDuct } from "./footed-duct.ts";
import { movedSolid } from "./shell-duct.ts";

/** In millimetres. A rounding behind the wall that is smaller can't be seen. */
const SMALLEST_RADIUS = 1e-3;

/**
 * Gives walls to a loft whose foot is rounded, as most cups and trays are: the room is a loft as well, and what the walls
 * leave of the rounding is made anew. Null for other bodies, and where that fails. With flat sides that flow into
 * free-form corners that has to come first, as the library never finds their walls, and otherwise after it.
 */
export function shellFootedDuct(job: ShellJob, isBeforeLibrary: boolean): Promise<BodyRecord | null> {
  const { context, state, body, request, options } = job;
  const { solid, openFaces, thicknesses } = request;
  const footed = options.outward || thicknesses.size > 0 ? null : footedDuctOf(context, request);
  return unlessStepFails(async () => {
    if (!footed || isBeforeLibrary !== flowsIntoCorners(footed, solid)) return null;
    const room = roomIn(job, footed);
    if (!room) return null;
    const { featureId } = options;
    const marks = marksOf(solid, featureId);
    const names = room.faces.map(({ key }) => {
      const face = marks.indexOf(stripDuplicateSuffix(key));
      return { key: wallOrOpeningKey(featureId, solid.faces[face]?.key ?? "", openFaces.has(face)), aliases: [] };
    });
    const faces = context.withKeys(room.faces, numberFaceNames(names, room.faces));
    const shell = { ...body, ...solid };
    context.combine(shell, { shape: room.shape, faces }, "cut", featureId, state.featureOrder);
    requireHollow(context, solid, shell.shape, options);
    requireSoundWalls(context, request, shell, options);
    return shell;
  });
}

const flowsIntoCorners = ({ duct }: FootedDuct, solid: NamedShape): boolean =>
  hasFadingCorner(duct, solid) && duct.sides.some(({ face }) => solid.faces[face]?.normal);

/** Its faces bear the marks of those that they lie behind. */
function roomIn(
  { context, state, request, options: { featureId, thickness } }: ShellJob,
  { duct, roundings, radius }: FootedDuct,
): NamedShape | null {
  const marks = marksOf(request.solid, featureId);
  const markOf = (face: number): string => marks[face] ?? `${featureId}:new`;
  const isLeft = radius > thickness + SMALLEST_RADIUS;
  const sharp = movedSolid(context, duct, request, [-thickness, 0], markOf, isLeft);
  if (!sharp || !isLeft) return sharp;
  const { edges, edgeFaces } = context.topologyOf(sharp.shape);
  const faceAt = (index: number) => marks.indexOf(stripDuplicateSuffix(sharp.faces[index]?.key ?? ""));
  const generators = edges.flatMap((raw, edge) => {
    const around = (edgeFaces[edge] ?? []).map(faceAt);
    const side = around.find((face) => face !== duct.ends[1].face);
    const rounding = around.includes(duct.ends[1].face) ? roundings.get(side ?? -1) : undefined;
    return rounding === undefined ? [] : [{ raw, role: markOf(rounding) }];
  });
  const { shape, history } = filletOrChamferWithHistory(
    context.oc,
    "fillet",
    sharp.shape,
    generators.map(({ raw }) => raw),
    radius - thickness,
  );
  const faces = context.nameResult(shape, history, [sharp], state.featureOrder, () => `${featureId}:new`, generators);
  history.free();
  return { shape, faces };
}
