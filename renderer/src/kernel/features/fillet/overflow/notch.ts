import { offsetFacesWithHistory } from "#kernel/direct/offset/offset-faces-with-history.ts";
import { endsAttempts } from "#kernel/library/describe-error.ts";
import { pointToShapeDistance } from "#kernel/library/geometry/shape-distance.ts";
import type { TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";
import { compoundOf, solidsOf } from "#kernel/library/shapes.ts";
import { convexityOfEdge } from "#kernel/measures/edge-convexity.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { booleanWithHistory } from "#kernel/operations/boolean.ts";
import type { OperationResult } from "#kernel/topology/operation-history.ts";
import { sameEdgeIn } from "#kernel/topology/same-edge.ts";

import { facesBeyond } from "./faces-beyond.ts";
import { FilletOverflowError, misfit } from "./fillet-overflow-error.ts";
import { roomierShapes, type PushLimits } from "./roomier-shapes.ts";
import { roundSolid, type RoundedSolid } from "./round-solid.ts";

const NO_FIT = "the fillet does not fit even past the faces beyond";
const SAME_PLACE = 1e-5;

/** Takes off the shape what the fillet takes off a larger one. */
type CutOff = (
  context: KernelContext,
  shape: TopoDS_Shape,
  edges: readonly number[],
  rounded: RoundedSolid,
) => OperationResult;

/** Rounds past the end of the body, then cuts off what stands out. The edges go by their numbers on the shape. */
export async function notchFillet(
  context: KernelContext,
  shape: TopoDS_Shape,
  edges: readonly number[],
  radius: number,
  limits: PushLimits,
): Promise<RoundedSolid> {
  const beyond = facesBeyond(context, shape, context.topologyOf(shape), edges);
  if (beyond.length === 0) misfit("no face beyond the fillet to cut it off");
  // What it adds to the body would be cut off altogether.
  if (edges.some((edge) => isConcave(context, shape, edge))) misfit(NO_FIT);
  const problems: unknown[] = [];
  const notchIn = (roomy: TopoDS_Shape, cutOff: CutOff): RoundedSolid | null => {
    try {
      return roundWithin(context, shape, edges, radius, roomy, cutOff);
    } catch (error) {
      if (endsAttempts(context.oc, error)) throw error;
      problems.push(error);
      return null;
    }
  };
  const [far, near] = [4 * radius + 1, 2 * radius + 0.5];
  const pushed = pushOut(context, shape, beyond, far) ?? pushOut(context, shape, beyond, near);
  const notched = pushed && notchIn(pushed, common);
  if (notched) return notched;
  for await (const roomy of roomierShapes(context, shape, edges, [far, near], limits)) {
    const found = notchIn(roomy, cutNearEdges);
    if (found) return found;
  }
  throw problems[0] ?? new FilletOverflowError("the faces beyond could not be pushed out");
}

const isConcave = (context: KernelContext, shape: TopoDS_Shape, edge: number): boolean =>
  convexityOfEdge(context, { shape, faces: [] }, edge) === "concave";

function roundWithin(
  context: KernelContext,
  shape: TopoDS_Shape,
  edges: readonly number[],
  radius: number,
  roomy: TopoDS_Shape,
  cutOff: CutOff,
): RoundedSolid {
  const after = context.topologyOf(roomy);
  const found = edges.map((edge) => {
    const again = sameEdgeIn(context.topologyOf(shape), edge, after);
    // A wall that was pushed over the edge meets the other face in one that looks the same from above.
    const raw = isConcave(context, roomy, again) ? undefined : after.edges[again];
    return raw ?? misfit("a filleted edge changed when the faces beyond were pushed out");
  });
  const rounded = roundSolid(context, roomy, found, radius, NO_FIT);
  const { shape: notched, history } = cutOff(context, shape, edges, rounded);
  if (context.isSolidValid(notched)) return { shape: notched, roundings: rounded.roundings, history };
  history.free();
  return misfit("the notched fillet is not a valid solid");
}

const common: CutOff = ({ oc }, shape, _edges, rounded) => booleanWithHistory(oc, "common", rounded.shape, shape);

/** Past the face that it runs over, the fillet may meet the body again, as below the upper side of a channel. */
const cutNearEdges: CutOff = (context, shape, edges, rounded) => {
  const { oc, topologyOf } = context;
  // Where room is still missing, the ball rolls on over the border of the face.
  if (rounded.roundings.some((faces) => faces.length > 1)) misfit(NO_FIT);
  const removed = booleanWithHistory(oc, "cut", shape, rounded.shape);
  removed.history.free();
  const pieces = solidsOf(oc, removed.shape);
  const places = topologyOf(shape).edgeGeoms.filter((_, edge) => edges.includes(edge));
  const near = pieces.filter((piece) =>
    places.some(({ midpoint }) => pointToShapeDistance(oc, midpoint, piece) < SAME_PLACE),
  );
  return near.length === pieces.length
    ? common(context, shape, edges, rounded)
    : booleanWithHistory(oc, "cut", shape, compoundOf(oc, near));
};

function pushOut(
  context: KernelContext,
  shape: TopoDS_Shape,
  faces: readonly TopoDS_Face[],
  distance: number,
): TopoDS_Shape | null {
  const offsets = faces.map((face) => ({ face, distance }));
  const pushed = offsetFacesWithHistory(context, shape, offsets);
  pushed?.history.free();
  return pushed?.shape ?? null;
}
