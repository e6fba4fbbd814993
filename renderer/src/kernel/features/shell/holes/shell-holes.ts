import { boxDistance } from "#foundation/geometry/box3.ts";
import { BodyEdit } from "#kernel/direct/body-edit.ts";
import { nearestPlaces } from "#kernel/library/geometry/shape-distance.ts";
import { compoundOf } from "#kernel/library/shapes.ts";
import type { BodyRecord } from "#kernel/model/evaluation-state.ts";
import { failingAs } from "#kernel/model/failing-as.ts";
import { gatherPieces } from "#kernel/operations/pieces/join-pieces.ts";
import { adjacentFaceIndices } from "#kernel/topology/adjacent-faces.ts";

import { requireHollow } from "../hollow-solid.ts";
import type { ShellJob } from "../shell-job.ts";
import { requestFor, withoutFaces } from "../without-faces.ts";

import { closeMouths } from "./close-mouths.ts";
import { facesOfHole } from "./hole.ts";
import { holesIn } from "./holes-in.ts";

/** In millimetres. Walls that would only touch along a line overlap by so much, as no solid may touch itself. */
const OVERLAP = 1e-3;

/**
 * Hollows the solid without the holes whose walls run into others, which the library can't build, and adds those walls
 * afterwards. Null when there are no such holes, or when they can't be taken off.
 */
export async function shellHoles(
  job: ShellJob,
  hollow: (bare: ShellJob) => Promise<BodyRecord>,
): Promise<BodyRecord | null> {
  const { context, state, body, request, options } = job;
  const { featureId, thickness } = options;
  const edit = new BodyEdit({ context, state, featureId }, { ...body, ...request.solid });
  const holes = holesIn(edit, request.openFaces, featureId).flatMap((hole) => {
    const walls = hole.map(({ faces, coreOf }) => ({
      faces,
      coreOf,
      gaps: gapsAround(edit, request.openFaces, facesOfHole(hole), faces, 2 * thickness + OVERLAP),
    }));
    return walls.some(({ gaps }) => gaps.length > 0) ? [walls] : [];
  });
  const removed = new Set(holes.flatMap(facesOfHole));
  if (removed.size === 0) return null;
  const cores = holes.flat().flatMap(({ coreOf, gaps }) => {
    const touches = gaps.some((gap) => Math.abs(gap - 2 * thickness) < OVERLAP);
    return failingAs(context, "Shell", () => coreOf?.(thickness + (touches ? OVERLAP : 0))) ?? [];
  });
  const closed = closeMouths(context, request.solid.shape, removed);
  const bare = closed
    ? requestFor(context, state, request, removed, closed, featureId)
    : await withoutFaces(context, state, request, removed, featureId);
  if (!bare) return null;

  const shell = await hollow({ ...job, request: bare });
  for (const core of gatherPieces(context, cores)) {
    context.clock.requireTime();
    context.combine(shell, core, "join", featureId, state.featureOrder);
  }
  context.combine(shell, request.solid, "intersect", featureId, state.featureOrder);
  requireHollow(context, request.solid, shell.shape, options);
  return shell;
}

/** How far the walls that are nearer than `reach` are from this part of a hole, but for those that begin at the hole. */
function gapsAround(
  { context: { oc, boundsOf }, topology }: BodyEdit,
  openFaces: ReadonlySet<number>,
  own: readonly number[],
  part: readonly number[],
  reach: number,
): readonly number[] {
  const beside = new Set([...own, ...own.flatMap((face) => adjacentFaceIndices(topology, face)), ...openFaces]);
  const shape = compoundOf(
    oc,
    topology.faces.filter((_, index) => part.includes(index)),
  );
  const box = boundsOf(shape);
  // Measuring takes long between round faces.
  return topology.faces
    .filter((other, index) => !beside.has(index) && boxDistance(box, boundsOf(other)) < reach)
    .map((other) => nearestPlaces(oc, shape, other)?.Value() ?? Infinity)
    .filter((gap) => gap < reach);
}
