import { BodyEdit } from "#kernel/direct/body-edit.ts";
import type { BodyRecord } from "#kernel/model/evaluation-state.ts";
import { asPiece } from "#kernel/operations/pieces/join-pieces.ts";
import { adjacentFaceIndices } from "#kernel/topology/adjacent-faces.ts";

import type { ShellJob } from "../shell-job.ts";
import { requestFor } from "../without-faces.ts";

import { closeMouths } from "./close-mouths.ts";
import { facesOfHole, type Hole } from "./hole.ts";
import { holesIn } from "./holes-in.ts";

/**
 * Builds a case round the solid without the narrow holes that its walls fill, and fills them afterwards: the library
 * can't build walls that run into each other. Null when there are no such holes, or when they can't be taken off.
 */
export async function closeNarrowHoles(
  job: ShellJob,
  build: (bare: ShellJob) => Promise<BodyRecord>,
): Promise<BodyRecord | null> {
  const { context, state, body, request } = job;
  const { featureId, thickness } = job.options;
  const edit = new BodyEdit({ context, state, featureId }, { ...body, ...request.solid });
  const holes = holesIn(edit, request.openFaces, featureId);
  const removed = new Set(holes.flatMap((hole) => facesOfHole(closingPartsOf(edit, hole, thickness))));
  const closed = removed.size === 0 ? null : closeMouths(context, request.solid.shape, removed);
  const bare = closed && requestFor(context, state, request, removed, closed, featureId);
  if (!bare) return null;
  const shell = await build({ ...job, request: bare });
  const fillings = asPiece(bare.solid);
  context.combine(fillings, request.solid, "cut", featureId, state.featureOrder);
  context.combine(shell, fillings, "join", featureId, state.featureOrder);
  return shell;
}

/** A narrow part ends at its hole's countersink, in which it can't be closed alone. */
function closingPartsOf({ topology, body }: BodyEdit, hole: Hole, thickness: number): Hole {
  const closing = hole.filter((part) => part.fills(thickness));
  const wide = facesOfHole(hole.filter((part) => !closing.includes(part)));
  const leans = (face: number) => wide.includes(face) && !body.faces[face]?.normal;
  return closing.filter(({ faces }) => !faces.some((face) => adjacentFaceIndices(topology, face).some(leans)));
}
