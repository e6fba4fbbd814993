/*
 * Makes face-by-face editing known to the kernel: the evaluators go to the registry under their
 * feature kinds, and the plain face and edge motions go to a provider. Loading the module only
 * wraps two of the evaluators; nothing is registered until the function is called.
 */
import { setDirectEditProvider } from "../operations/direct-edit-provider.ts";
import { registerKernelModule } from "../rebuild/evaluator-registry.ts";

import { evaluateDeleteFace } from "./delete/evaluate-delete-face.ts";
import { evaluateMoveEdge, moveEdgeByPlacement } from "./edge/evaluate-move-edge.ts";
import { evaluateMoveFace, moveFacesByPlacement } from "./move/evaluate-move-face.ts";
import { evaluateOffsetFace } from "./offset/evaluate-offset-face.ts";
import { evaluateReplaceFace } from "./replace/evaluate-replace-face.ts";
import { takingPartsAlong } from "./take-parts-along.ts";

const moveFace = takingPartsAlong(evaluateMoveFace, ({ face }) => face.bodyId);
/**
 * The first face alone names the body; without faces there is no id.
 */
const offsetFace = takingPartsAlong(evaluateOffsetFace, ({ faces }) => faces[0]?.bodyId);

/** The steps that change a body face by face, and the same motions for the steps of other modules. */
export function registerDirectEditModule(): void {
  setDirectEditProvider({ moveFaces: moveFacesByPlacement, moveEdge: moveEdgeByPlacement });
  registerKernelModule({
    id: "direct-edit",
    featureEvaluators: {
      offsetFace,
      deleteFace: evaluateDeleteFace,
      moveEdge: evaluateMoveEdge,
      moveFace,
      replaceFace: evaluateReplaceFace,
    },
  });
}
