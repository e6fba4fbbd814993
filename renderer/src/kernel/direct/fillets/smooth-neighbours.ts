/*
 * Finds the faces that meet a given face in a smooth edge, each listed once even where several
 * edges join the two.
 */
import { convexityOfEdge } from "#kernel/measures/edge-convexity.ts";

import type { BodyEdit } from "../body-edit.ts";

/** The faces into which this one passes without a kink. */
export function smoothNeighbours(
  { context, body, topology }: Pick<BodyEdit, "context" | "body" | "topology">,
  index: number,
): readonly number[] {
  const neighbours = (topology.faceEdges[index] ?? []).flatMap((edge) => {
    // A seam has no other face beside it and adds nothing.
    const other = topology.edgeFaces[edge]?.find((face) => face !== index);
    return other !== undefined && convexityOfEdge(context, body, edge) === "smooth" ? [other] : [];
  });
  return [...new Set(neighbours)];
}
