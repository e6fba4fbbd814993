import { vecDistance } from "#foundation/basics/math/vec3.ts";
import { dihedralAngleAt } from "#kernel/measures/edge-convexity.ts";
import { endsOfEdges } from "#kernel/topology/raw-edges.ts";

import type { FilletedBody } from "../overflow/edge-sides.ts";

/** In millimetres. */
const SAME_POINT = 1e-6;
/** By which share of a seam's length a fillet may miss its end and still count as reaching it. */
const ALMOST = 0.01;
/** The edge itself, the seam and the far rim. */
const EDGES_OF_RING = 3;

/**
 * Whether the library may crash over the fillet of a closed edge, since that reaches the end of a face's seam: it takes
 * points for corners of the body there, or the other way round. Where the face ends in a rim, only fillets that change
 * their radius and end right there are in danger; where it ends in several edges, as a modelled thread does, all are.
 */
export function mayCrashAtSeam(
  { oc, topology }: Pick<FilletedBody, "oc" | "topology">,
  edge: number,
  radii: readonly number[],
): boolean {
  const { edgeFaces, edgeGeoms, faceEdges } = topology;
  const endsOf = (index: number) => endsOfEdges(oc, topology, [index]);
  const [start, end] = endsOf(edge);
  if (!start || !end || vecDistance(start, end) > SAME_POINT) return false;
  const widest = Math.max(...radii);
  const isEven = Math.min(...radii) === widest;
  return (edgeFaces[edge] ?? []).some((face) => {
    const border = faceEdges[face] ?? [];
    const isRing = border.length === EDGES_OF_RING;
    if (isRing && isEven) return false;
    const seam = border.find(
      (other) =>
        other !== edge &&
        edgeFaces[other]?.length === 1 &&
        endsOf(other).some((point) => vecDistance(point, start) < SAME_POINT),
    );
    if (seam === undefined) return false;
    const length = edgeGeoms[seam]?.length ?? Infinity;
    const perRadius = Math.tan((dihedralAngleAt(oc, topology, edge, start) ?? 0) / 2);
    return isRing
      ? radii.some((radius) => Math.abs(radius * perRadius - length) < ALMOST * length)
      : widest * perRadius > (1 - ALMOST) * length;
  });
}
