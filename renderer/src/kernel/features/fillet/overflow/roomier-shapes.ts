import { BodyEdit } from "#kernel/direct/body-edit.ts";
import { offsetSharpFaces } from "#kernel/direct/offset/offset-sharp-faces.ts";
import { turnsInsideOut } from "#kernel/direct/slabs/room-to-move.ts";
import type { Oc, TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";
import { edgesOf } from "#kernel/library/shapes.ts";
import { convexityOfEdge } from "#kernel/measures/edge-convexity.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { unlessLibraryFails } from "#kernel/model/unless-it-fails.ts";
import { asPiece } from "#kernel/operations/pieces/join-pieces.ts";
import { rawEdges } from "#kernel/topology/raw-edges.ts";
import { sameEdgeIn } from "#kernel/topology/same-edge.ts";
import { tangentChains } from "#kernel/topology/tangent-chains.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

import { closeHoles } from "./close-holes.ts";
import { facesBeyond } from "./faces-beyond.ts";
import { fillBelow } from "./fill-below.ts";

/** Pushing faces out can take half a minute, and the more there are the longer. */
export interface PushLimits {
  readonly mostPushes: number;
  readonly mostPushedFaces: number;
}

/** Larger shapes with the same edges, for round faces, holes and roundings beyond; each for when the last won't do. */
export async function* roomierShapes(
  context: KernelContext,
  shape: TopoDS_Shape,
  edges: readonly number[],
  distances: readonly [far: number, near: number],
  { mostPushes, mostPushedFaces }: PushLimits,
): AsyncGenerator<TopoDS_Shape> {
  const before = context.topologyOf(shape);
  // The library also rounds the edges into which these pass smoothly.
  const chains = tangentChains(context.oc, shape, rawEdges(before, edges)).chains.flat().map(before.edgeIndexOf);
  const beside = facesBeside(before, chains);
  for (const face of beside) {
    const filled = unlessLibraryFails(context, () => fillBelow(context, shape, face, chains, distances[0]));
    if (filled) yield filled;
  }
  const closed = unlessLibraryFails(context, () => closeHoles(context, shape, beside, chains))?.shape ?? shape;
  if (closed !== shape) yield closed;
  const beyond = facesToMove(context, closed, before, chains);
  if (beyond.length > mostPushedFaces) return;
  for (const distance of distances.slice(0, mostPushes)) {
    // oxlint-disable-next-line no-await-in-loop -- the shorter way is only for when the longer one won't do
    const pushed = await pushOutAny(context, closed, beyond, distance);
    if (pushed) yield pushed;
  }
}

const facesBeside = ({ edgeFaces }: TopologyIndex, edges: readonly number[]): ReadonlySet<number> =>
  new Set(edges.flatMap((edge) => edgeFaces[edge] ?? []));

/** The faces beyond at which the body ends; a wall that rises there would only take room away. */
function facesToMove(
  context: KernelContext,
  shape: TopoDS_Shape,
  before: TopologyIndex,
  chains: readonly number[],
): readonly TopoDS_Face[] {
  const topology = context.topologyOf(shape);
  const edges = chains.map((edge) => sameEdgeIn(before, edge, topology));
  const beside = facesBeside(topology, edges);
  const endsFaceBeside = (edge: number) =>
    topology.edgeFaces[edge]?.some((face) => beside.has(face)) &&
    convexityOfEdge(context, { shape, faces: [] }, edge) === "convex";
  return facesBeyond(context, shape, topology, edges).filter((face) =>
    topology.faceEdges[topology.faceIndexOf(face)]?.some(endsFaceBeside),
  );
}

const keyOf = (face: number): string => `face:${face}`;

/** A cone's tip has no one normal to follow: the library skews what it builds there, and may join it for minutes. */
const endsInTip = (oc: Oc, face: TopoDS_Face): boolean =>
  new oc.BRepAdaptor_Surface(face, true).GetType() === "GeomAbs_Cone" &&
  edgesOf(oc, face).some((edge) => oc.BRep_Tool.Degenerated(edge));

/** Moves faces of any kind outwards, their neighbours along with them; null where that fails. */
async function pushOutAny(
  context: KernelContext,
  shape: TopoDS_Shape,
  faces: readonly TopoDS_Face[],
  distance: number,
): Promise<TopoDS_Shape | null> {
  const { oc, isSolidValid, volumeOf, describeShape, withKeys, topologyOf } = context;
  if (faces.some((face) => endsInTip(oc, face))) return null;
  const records = describeShape(shape);
  const names = records.map((_, index) => ({ key: keyOf(index), aliases: [] }));
  const step = { context, state: { featureOrder: new Map<string, number>() }, featureId: "room" };
  const edit = new BodyEdit(step, asPiece({ shape, faces: withKeys(records, names) }));
  // Narrow holes would close; they may be out of the way.
  const movable = faces.filter((face) => !turnsInsideOut(oc, face, distance));
  const keys = movable.map((face) => keyOf(topologyOf(shape).faceIndexOf(face)));
  const isExact = await edit.attempt(async (trial) => (await offsetSharpFaces(trial, keys, distance, true)).size === 0);
  const pushed = edit.body.shape;
  return isExact && isSolidValid(pushed) && volumeOf(pushed) > volumeOf(shape) ? pushed : null;
}
