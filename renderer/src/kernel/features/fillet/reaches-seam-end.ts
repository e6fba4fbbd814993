import { vecDistance } from "#foundation/basics/math/vec3.ts";

import { pointOnEdgeAt } from "../../library/edge-geometry.ts";

import { dihedralAngleAt } from "./edge-convexity.ts";
import type { FilletedBody } from "./overflow/edge-sides.ts";

/** In millimetres. */
const SAME_POINT = 1e-6;
/** The share of a seam beyond which a fillet counts as reaching its end. */
const ALMOST = 0.95;

/**
 * Whether the fillet of a closed edge is about as wide as a face's seam is long, or wider: round a pocket no deeper than
 * the radius, or the mouth of a modelled thread. The library then takes points for corners of the body, or the other way
 * round, and may crash.
 */
export function reachesSeamEnd({ oc, topology, radius }: Omit<FilletedBody, "faces">, edge: number): boolean {
  const { edges, edgeFaces, edgeGeoms, faceEdges } = topology;
  const endsOf = (index: number) => {
    const raw = edges[index];
    return raw ? [pointOnEdgeAt(oc, raw, 0), pointOnEdgeAt(oc, raw, 1)] : [];
  };
  const [start, end] = endsOf(edge);
  if (!start || !end || vecDistance(start, end) > SAME_POINT) return false;
  const seams = (edgeFaces[edge] ?? [])
    .flatMap((face) => faceEdges[face] ?? [])
    .filter((other) => other !== edge && edgeFaces[other]?.length === 1)
    .filter((other) => endsOf(other).some((point) => vecDistance(point, start) < SAME_POINT));
  if (seams.length === 0) return false;
  const contact = radius * Math.tan((dihedralAngleAt(oc, topology, edge, start) ?? 0) / 2);
  return seams.some((seam) => ALMOST * (edgeGeoms[seam]?.length ?? Infinity) < contact);
}
