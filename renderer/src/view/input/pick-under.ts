import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { findBody, findEdge } from "#foundation/model/evaluation/find-topology.ts";
import type { PickTarget } from "#view/picking/pick-target.ts";
import { distanceToSegments } from "#view/picking/ray-picks.ts";

import type { ViewPort } from "./view-port.ts";

/** Less than half the width with which edges are drawn for picking. */
const EDGE_REACH_PX = 3;

/**
 * What the pointer means. A face that comes towards the eye covers its side of an edge's wide line, so that inner
 * corners and the far rim of a face could be hit only to the pixel.
 */
export function pickUnder(
  view: Pick<ViewPort, "pickAt" | "targetsNear" | "visibleBodies" | "project" | "toView">,
  place: Vec2,
): PickTarget | null {
  const pick = view.pickAt(place);
  if (pick?.kind !== "face") return pick;
  const near = view.targetsNear(place, EDGE_REACH_PX + 1).find(({ kind }) => kind === "edge");
  if (near?.kind !== "edge") return pick;
  const body = findBody({ bodies: view.visibleBodies() }, near.bodyId);
  const edge = body && findEdge(body, near.edgeKey);
  return edge && distanceToSegments(edge.segments, (point) => view.project(point), view.toView(place)) <= EDGE_REACH_PX
    ? near
    : pick;
}
