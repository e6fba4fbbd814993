import { vecDistance } from "#foundation/basics/math/vec3.ts";
import type { EdgeGeometry } from "#foundation/model/evaluation/edge-geometry.ts";
import { defeatureWithHistory } from "#kernel/direct/defeature.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import { convexityOfEdge } from "#kernel/measures/edge-convexity.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { booleanWithHistory } from "#kernel/operations/boolean.ts";
import { rawEdges } from "#kernel/topology/raw-edges.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

import { keepsDistantEdges } from "../checks/keeps-distant-edges.ts";

import { shortfalls, sidesOfEdge, type FilletedBody } from "./edge-sides.ts";
import { FilletOverflowError, misfit } from "./fillet-overflow-error.ts";
import { removeNarrowFaces } from "./remove-narrow-faces.ts";
import { roundSolid, type RoundedSolid } from "./round-solid.ts";
import { NOISE } from "./section.ts";

const SAME_PLACE = 1e-5;
const NOT_VALID = "the fillet onto the face beyond is not valid";
const NO_EDGE = "the faces beyond the removed face do not meet in an edge";
const NOT_VANISHED = "the face the fillet runs over does not vanish along the whole fillet";

/** An edge to round, with the face beside it that has to go; null when both may stay. */
interface SmoothedEdge {
  readonly edge: number;
  readonly narrow: number | null;
}

/** Takes the faces that the fillet runs over off the body, and rounds the edges that their neighbours then form. */
export async function smoothFillet(
  context: KernelContext,
  named: NamedShape,
  body: FilletedBody,
  edges: readonly number[],
  /** How much of the usual work it may take to remove them. */
  part: number,
): Promise<RoundedSolid> {
  // It may only take material away, and an inner edge needs some.
  if (edges.some((edge) => convexityOfEdge(context, named, edge) === "concave")) misfit(NOT_VANISHED);
  const [first, second] = [1, 0].map((preferred) => edges.map((edge) => smoothedEdge(body, edge, preferred)));
  if (!first || !second) return misfit("no face is narrower than the fillet");
  try {
    return await smoothOver(context, named, body, first, part);
  } catch (error) {
    const isSameChoice = first.every(({ narrow }, index) => narrow === second[index]?.narrow);
    if (isSameChoice || !(error instanceof FilletOverflowError || error instanceof FeatureError)) throw error;
    return smoothOver(context, named, body, second, part);
  }
}

/** Between two planes the narrower one has to go, if any; beside other faces either may, and the caller says which. */
function smoothedEdge(body: FilletedBody, edge: number, preferred: number): SmoothedEdge {
  const sides = sidesOfEdge(body, edge);
  const missing = shortfalls(body, sides);
  if (missing.length === 0) return { edge, narrow: body.topology.edgeFaces[edge]?.[preferred] ?? null };
  const worst = Math.max(...missing);
  return { edge, narrow: worst > NOISE ? (sides[missing.indexOf(worst)]?.face ?? null) : null };
}

async function smoothOver(
  context: KernelContext,
  { shape }: NamedShape,
  body: FilletedBody,
  smoothed: readonly SmoothedEdge[],
  part: number,
): Promise<RoundedSolid> {
  const { oc, topologyOf, volumeOf } = context;
  const narrow = new Map(smoothed.flatMap(({ edge, narrow: face }) => (face === null ? [] : [[face, edge] as const])));
  if (narrow.size === 0) misfit("no face is narrower than the fillet");
  const flat = [...narrow].flatMap(([face, edge]) => sidesOfEdge(body, edge).find((side) => side.face === face) ?? []);
  const unwanted = [...narrow.keys()].flatMap((face) => body.topology.faces[face] ?? []);
  const opened =
    (flat.length === narrow.size ? removeNarrowFaces(context, shape, body, flat) : null) ??
    (await defeatureWithHistory(context, shape, unwanted, part, 1))?.shape;
  if (!opened) return misfit("the face the fillet runs over cannot be removed (its neighbours do not meet)");
  const after = topologyOf(opened);
  const found = smoothed.map(({ edge, narrow: face }) =>
    face === null ? findKeptEdge(body.topology, edge, after) : findNewEdge(body.topology, edge, after),
  );
  // Another face may have gone that held no edge under it, as the rounding in an inner corner does.
  if (found.some((edge) => convexityOfEdge(context, { shape: opened, faces: [] }, edge) === "concave")) {
    misfit(NO_EDGE);
  }
  const rounded = roundSolid(context, opened, rawEdges(after, found), body.radius, NOT_VALID);
  // A face that holds up more than the edge, as the side of a boss does, takes all of that along.
  const before = { body: { shape }, topology: body.topology, edges: smoothed.map(({ edge }) => edge) };
  if (!keepsDistantEdges(context, before, rounded.shape, rounded.roundings.flat(), () => body.radius)) {
    misfit(NOT_VALID);
  }
  const { shape: left, history } = booleanWithHistory(oc, "cut", rounded.shape, shape);
  history.free();
  if (volumeOf(left) > 1e-6 * Math.max(1, volumeOf(shape))) {
    misfit(NOT_VANISHED);
  }
  return rounded;
}

function findKeptEdge(before: TopologyIndex, edge: number, after: TopologyIndex): number {
  const wanted = before.edgeGeoms[edge];
  const found = after.edgeGeoms.findIndex(
    ({ midpoint }) => wanted && vecDistance(midpoint, wanted.midpoint) <= SAME_PLACE * Math.max(1, wanted.length),
  );
  return found >= 0 ? found : misfit("a filleted edge was lost with the removed face");
}

/** The nearest edge between two faces that was not there before, but for this one: a flush face beyond leaves it in place. */
function findNewEdge(before: TopologyIndex, edge: number, after: TopologyIndex): number {
  const wanted = before.edgeGeoms[edge]?.midpoint ?? [0, 0, 0];
  const isNew = ({ midpoint }: EdgeGeometry, index: number) =>
    after.edgeFaces[index]?.length === 2 &&
    before.edgeGeoms.every((known, other) => other === edge || vecDistance(known.midpoint, midpoint) > SAME_PLACE);
  const [nearest] = after.edgeGeoms
    .flatMap((geometry, index) =>
      isNew(geometry, index) ? { index, gap: vecDistance(geometry.midpoint, wanted) } : [],
    )
    .toSorted((a, b) => a.gap - b.gap);
  return nearest?.index ?? misfit(NO_EDGE);
}
