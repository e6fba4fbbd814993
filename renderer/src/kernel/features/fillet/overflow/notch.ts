import { vecDistance } from "#foundation/basics/math/vec3.ts";

import { offsetFacesWithHistory } from "../../../direct/offset/offset-faces-with-history.ts";
import { curveEnds } from "../../../library/edge-geometry.ts";
import type { TopoDS_Face, TopoDS_Shape } from "../../../library/oc.ts";
import { pointToShapeDistance } from "../../../library/shape-distance.ts";
import type { KernelContext } from "../../../model/kernel-context.ts";
import { booleanWithHistory } from "../../../operations/boolean.ts";
import { adjacentFaceIndices } from "../../../topology/adjacent-faces.ts";
import type { TopologyIndex } from "../../../topology/topology-index.ts";
import { rawEdges } from "../blend-options.ts";

import { misfit } from "./fillet-overflow-error.ts";
import { roundSolid, type RoundedSolid } from "./round-solid.ts";

/** Rounds past the end of the body, then cuts off what stands out. The edges go by their numbers on the shape. */
export function notchFillet(
  context: KernelContext,
  shape: TopoDS_Shape,
  edges: readonly number[],
  radius: number,
): RoundedSolid {
  const { oc, topologyOf, isSolidValid } = context;
  const topology = topologyOf(shape);
  const beyond = facesBeyond(context, shape, topology, edges);
  if (beyond.length === 0) misfit("no face beyond the fillet to cut it off");
  const roomy = pushOut(context, shape, beyond, 4 * radius + 1) ?? pushOut(context, shape, beyond, 2 * radius + 0.5);
  if (!roomy) return misfit("the faces beyond could not be pushed out");
  const after = topologyOf(roomy);
  const found = edges.map(
    (edge) =>
      after.edges[sameEdgeIn(topology, edge, after)] ??
      misfit("a filleted edge changed when the faces beyond were pushed out"),
  );
  const { shape: rounded, roundings } = roundSolid(
    context,
    roomy,
    found,
    radius,
    "the fillet does not fit even past the faces beyond",
  );
  const { shape: notched, history } = booleanWithHistory(oc, "common", rounded, shape);
  history.free();
  return isSolidValid(notched) ? { shape: notched, roundings } : misfit("the notched fillet is not a valid solid");
}

/** The neighbours of the faces beside the edges, but for those at the ends of the edges. */
export function facesBeyond(
  { oc, diagonalOf }: Pick<KernelContext, "oc" | "diagonalOf">,
  shape: TopoDS_Shape,
  topology: TopologyIndex,
  edges: readonly number[],
): readonly TopoDS_Face[] {
  const beside = new Set(edges.flatMap((edge) => topology.edgeFaces[edge] ?? []));
  const neighbours = new Set([...beside].flatMap((face) => adjacentFaceIndices(topology, face)));
  const ends = rawEdges(topology, edges).flatMap((edge) => curveEnds(oc, edge));
  const touching = 1e-4 + 1e-6 * Math.max(1, diagonalOf(shape));
  return [...neighbours].flatMap((index) => {
    const face = topology.faces[index];
    if (!face || beside.has(index)) return [];
    return ends.some((end) => pointToShapeDistance(oc, end, face) <= touching) ? [] : face;
  });
}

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

/** The number of an edge on a changed body that has left it where it was; else −1. */
export function sameEdgeIn(before: TopologyIndex, edge: number, after: TopologyIndex): number {
  const wanted = before.edgeGeoms[edge];
  return after.edgeGeoms.findIndex(
    ({ curve, midpoint, length }) =>
      wanted?.curve === curve &&
      Math.max(vecDistance(midpoint, wanted.midpoint), Math.abs(length - wanted.length)) <=
        1e-5 * Math.max(1, wanted.length),
  );
}
