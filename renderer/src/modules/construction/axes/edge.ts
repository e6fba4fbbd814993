/*
 * Axis mode that runs along a straight edge or through the centre of a round one.
 */
import { isStraightOrRound } from "#foundation/model/references/face-and-edge-refs.ts";
import { pickedEdgeRef } from "#store/tools/picked-references.ts";

import type { AxisMode } from "./draft.ts";

export const edgeAxis: AxisMode = {
  label: "Along edge",
  prompt: ({ edge }) =>
    edge ? "Axis along the edge. Click another edge to change it." : "Click a straight or circular edge.",
  accept(pick, _draft, evaluation) {
    const edge = pickedEdgeRef(pick, evaluation);
    // The edge's signature decides: an edge neither straight nor round gives null, so it never
    // enters the draft.
    return edge && isStraightOrRound(edge.signature) ? { edge } : null;
  },
  definition: ({ edge }) => edge && { kind: "edge", edge },
};
