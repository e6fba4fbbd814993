import { vecDot, type Vec3 } from "#foundation/basics/math/vec3.ts";

import { withArena } from "../../library/arena.ts";
import { pointOnEdgeAt } from "../../library/edge-geometry.ts";
import type { Oc, TopoDS_Edge } from "../../library/oc.ts";
import type { KernelContext, NamedShape } from "../../model/kernel-context.ts";

/** In millimetres. */
const LEAST_RISE = 0.01;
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
  const winding = (faceEdges[index] ?? []).filter((edge) => {
    const [raw, flank] = [edges[edge], edgeFaces[edge]?.find((face) => face !== index) ?? -1];
    if (!raw || edgeGeoms[edge]?.curve !== "other" || faces[flank]?.surface !== "other") return false;
    return withArena(() => risesEvenly(oc, raw, id.axis));
  });
  return winding.length >= 2;
}

function risesEvenly(oc: Oc, edge: TopoDS_Edge, axis: Vec3): boolean {
  const [start = 0, ...heights] = [0, 0.25, 0.5, 0.75, 1].map((share) => vecDot(pointOnEdgeAt(oc, edge, share), axis));
  const rise = (heights.at(-1) ?? 0) - start;
  return (
    Math.abs(rise) > LEAST_RISE &&
    heights.every((height, step) => Math.abs(height - start - ((step + 1) / 4) * rise) < EVEN * Math.abs(rise))
  );
}
