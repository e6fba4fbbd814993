/*
 * Makes room by leaning faces first and cutting the fillet afterwards. Every edge gives a place
 * and perhaps a tilt; all tilts go into one draft, and the edges are then looked up by their
 * places, as their old numbers don't hold in the new topology. The cut itself is left to
 * notchFillet. Whatever doesn't work out on the way ends in misfit, which throws.
 */
import { vecCross, vecDistance, vecDot, vecLength, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { draftFaces, type DraftMessages } from "#kernel/direct/draft/draft-faces.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

import { cliffEdge, type EdgePlace } from "./cliff-edge.ts";
import type { FilletedBody } from "./edge-sides.ts";
import { misfit } from "./fillet-overflow-error.ts";
import { notchFillet } from "./notch.ts";
import type { PushLimits } from "./roomier-shapes.ts";
import type { RoundedSolid } from "./round-solid.ts";

const MESSAGES: DraftMessages = {
  add: "the face cannot be tilted onto the cliff",
  build: "the tilted face does not meet its neighbours",
  empty: "the tilt removes the body",
  prefix: "Cliff",
};

const PARALLEL = 1e-6;
const SAME_PLACE = 1e-4;

/** Leans the faces that the fillet runs over until it ends at their far sides. */
export async function cliffFillet(
  context: KernelContext,
  named: NamedShape,
  body: FilletedBody,
  edges: readonly number[],
  limits: PushLimits,
): Promise<RoundedSolid> {
  const cliffs = edges.map((edge) => cliffEdge(body, edge));
  const tilts = cliffs.flatMap(({ tilt }) => tilt ?? []);
  // One tilt is enough to go on: edges without one are rounded along with the rest, at the place
  // where they already were.
  if (tilts.length === 0) misfit("no face is narrower than the fillet");
  const { shape } = draftFaces(context, named, tilts, MESSAGES);
  if (!context.isSolidValid(shape)) misfit("the tilted face does not give a valid solid");
  const topology = context.topologyOf(shape);
  const found = cliffs.map(({ place }) => findEdgeAt(topology, place));
  const { history, ...notched } = await notchFillet(context, shape, found, body.radius, limits);
  // This history begins at the tilted shape and not at the body that came in, so it is dropped and
  // the result goes without one.
  history?.free();
  return notched;
}

function findEdgeAt({ edgeGeoms }: Pick<TopologyIndex, "edgeGeoms">, place: EdgePlace): number {
  const centre = place.kind === "line" ? place.point : place.centre;
  // Several edges may lie on the same line, as when a side is divided; the one whose midpoint is
  // nearest to the old place is taken.
  const [nearest] = edgeGeoms
    .flatMap(({ curve, direction, midpoint }, edge) => {
      if (curve !== place.kind || !liesOnPlace(place, direction, midpoint)) return [];
      return { edge, distance: vecDistance(midpoint, centre) };
    })
    .toSorted((a, b) => a.distance - b.distance);
  return nearest?.edge ?? misfit("the filleted edge was lost when the face was tilted");
}

function liesOnPlace(place: EdgePlace, direction: Vec3 | null, midpoint: Vec3): boolean {
  if (place.kind === "line") {
    if (!direction || 1 - Math.abs(vecDot(direction, place.direction)) > PARALLEL) return false;
    // The cross product with a unit direction is the distance from the line. Shifts along the line
    // don't count, because a tilt may move the ends of the edge and its midpoint with them.
    return vecLength(vecCross(vecSub(midpoint, place.point), place.direction)) <= SAME_PLACE;
  }
  const offset = vecSub(midpoint, place.centre);
  const aside = vecLength(vecCross(offset, place.axis));
  // Height off the circle's plane and error in radius add up: for radius 10, a midpoint 10 from
  // the axis and level with the centre gives 0.
  return Math.abs(vecDot(offset, place.axis)) + Math.abs(aside - place.radius) <= SAME_PLACE;
}
