import { vecDistance } from "#foundation/basics/math/vec3.ts";

import { pointOnEdgeAt } from "../../library/edge-geometry.ts";

import { dihedralAngleAt } from "./edge-convexity.ts";
import type { FilletedBody } from "./overflow/edge-sides.ts";

/** In millimetres. */
const SAME_POINT = 1e-6;

/**
 * The radius with which the fillet of a closed edge is as wide as a face's seam is long: round a pocket as deep as the
 * radius, or round the mouth of a modelled thread. The library builds none that is wider all the way round. About there
 * it takes points for corners of the body, or the other way round, and may crash.
 */
export function roomAtSeam({ oc, topology }: Pick<FilletedBody, "oc" | "topology">, edge: number): number {
  const { edges, edgeFaces, edgeGeoms, faceEdges } = topology;
  const endsOf = (index: number) => {
    const raw = edges[index];
    return raw ? [pointOnEdgeAt(oc, raw, 0), pointOnEdgeAt(oc, raw, 1)] : [];
  };
  const [start, end] = endsOf(edge);
  if (!start || !end || vecDistance(start, end) > SAME_POINT) return Infinity;
  const seams = (edgeFaces[edge] ?? [])
    .flatMap((face) => faceEdges[face] ?? [])
    .filter((other) => other !== edge && edgeFaces[other]?.length === 1)
    .filter((other) => endsOf(other).some((point) => vecDistance(point, start) < SAME_POINT));
  const angle = seams.length > 0 ? dihedralAngleAt(oc, topology, edge, start) : null;
  if (!angle) return Infinity;
  return Math.min(...seams.map((seam) => edgeGeoms[seam]?.length ?? Infinity)) / Math.tan(angle / 2);
}
