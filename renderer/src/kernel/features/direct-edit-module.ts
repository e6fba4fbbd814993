/*
 * Registers the evaluators for editing faces and edges directly, and hands the plain placement
 * motions to a provider that other operations can use. Moving and offsetting faces are wrapped
 * first, so that parts of the edited body come along; the other three are registered bare.
 */
import { evaluateDeleteFace } from "#kernel/direct/delete/evaluate-delete-face.ts";
import { evaluateMoveEdge, moveEdgeByPlacement } from "#kernel/direct/edge/evaluate-move-edge.ts";
import { evaluateMoveFace, moveFacesByPlacement } from "#kernel/direct/move/evaluate-move-face.ts";
import { evaluateOffsetFace } from "#kernel/direct/offset/evaluate-offset-face.ts";
import { evaluateReplaceFace } from "#kernel/direct/replace/evaluate-replace-face.ts";
import { registerKernelModule } from "#kernel/model/evaluator-registry.ts";
import { setDirectEditProvider } from "#kernel/operations/direct-edit-provider.ts";

import { takingPartsAlong } from "./take-parts-along.ts";

const moveFace = takingPartsAlong(evaluateMoveFace, ({ face }) => face.bodyId);
/**
 * The first face names the body for the whole step; an empty selection gives undefined here
 * instead of throwing.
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
