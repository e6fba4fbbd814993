import { EMPTY_EVALUATION, type EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { principalPlaneFrame } from "#foundation/model/references/plane-frame.ts";

import { circles, onXY, sketchStep } from "../kernel/solid-steps.ts";

const signature = { curve: "circle", midpoint: [40, 0, 0], length: 19, direction: null } as const;
const source = { kind: "edge", ref: { bodyId: "body:b", key: "rim", signature } } as const;

/** A sketch that holds the rim of a hole as projected at [10, 0]. */
export const projectedHole = sketchStep("s", circles([10, 0, 3]), onXY(), {
  projections: [{ id: "j1", source, entities: ["circle0"] }],
});

/** The hole has moved to [40, 0] since. */
export const movedHole: EvaluationResult = {
  ...EMPTY_EVALUATION,
  sketches: [
    {
      featureId: "s",
      frame: principalPlaneFrame("XY", 0),
      profiles: [],
      curves: [],
      projectedEntities: [{ id: "centre0", kind: "point", x: 40, y: 0 }],
    },
  ],
};
