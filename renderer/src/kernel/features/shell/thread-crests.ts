import { angleOf } from "#foundation/basics/math/direction.ts";
import { vecAcross, vecCross, vecDot, vecSub } from "#foundation/basics/math/vec3.ts";
import { withArena } from "#kernel/library/arena.ts";
import { pointOnEdgeAt } from "#kernel/library/geometry/edge-geometry.ts";
import type { Oc, TopoDS_Edge } from "#kernel/library/oc.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import type { FaceIdentity } from "#kernel/topology/face-record.ts";

/** In millimetres. */
const LEAST_RISE = 0.01;
/** In radians, of a quarter of the edge. */
const LEAST_TURN = 0.02;
/** As a share of the rise. */
const EVEN = 0.02;

/** Whether the face is a strip of a modelled thread: round, and winding evenly between two flanks. */
export function isThreadCrest(
  { oc, topologyOf }: Pick<KernelContext, "oc" | "topologyOf">,
  { shape, faces }: NamedShape,
  index: number,
): boolean {
  const { edges, edgeFaces, edgeGeoms, faceEdges } = topologyOf(shape);
  const id = faces[index]?.id;
  if (id?.type !== "cylinder") return false;
  const ways = (faceEdges[index] ?? []).map((edge) => {
    const [raw, flank] = [edges[edge], edgeFaces[edge]?.find((face) => face !== index) ?? -1];
    if (!raw || edgeGeoms[edge]?.curve !== "other" || faces[flank]?.surface !== "other") return 0;
    return withArena(() => windingOf(oc, raw, id));
  });
  return [-1, 1].some((way) => ways.filter((other) => other === way).length >= 2);
}

/** 1 where the edge climbs evenly to the right about the axis, -1 to the left, 0 where it does neither. */
function windingOf(oc: Oc, edge: TopoDS_Edge, { axis, point }: Extract<FaceIdentity, { type: "cylinder" }>): number {
  const places = [0, 0.25, 0.5, 0.75, 1].map((share) => vecSub(pointOnEdgeAt(oc, edge, share), point));
  const [start = 0, ...heights] = places.map((place) => vecDot(place, axis));
  const rise = (heights.at(-1) ?? 0) - start;
  const isEven = heights.every(
    (height, step) => Math.abs(height - start - ((step + 1) / 4) * rise) < EVEN * Math.abs(rise),
  );
  const [from, to] = places.map((place) => vecAcross(place, axis));
  if (Math.abs(rise) < LEAST_RISE || !isEven || !from || !to) return 0;
  const turn = angleOf([vecDot(from, to), vecDot(vecCross(from, to), axis)]);
  return Math.abs(turn) < LEAST_TURN ? 0 : Math.sign(turn * rise);
}
