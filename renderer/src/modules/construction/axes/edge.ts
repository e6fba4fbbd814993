import { pickAxisEdge } from "../picked-references.ts";

import type { AxisMode } from "./draft.ts";

export const edgeAxis: AxisMode = {
  label: "Along edge",
  prompt: ({ edge }) =>
    edge ? "Axis along the edge. Click another edge to change it." : "Click a straight or circular edge.",
  accept(pick, _draft, evaluation) {
    const edge = pickAxisEdge(evaluation, pick);
    return edge && { edge };
  },
  definition: ({ edge }) => edge && { kind: "edge", edge },
};
