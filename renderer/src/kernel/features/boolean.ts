/*
 * Carries out a boolean step on whole bodies: it looks up the target and the tools, combines them
 * on one body record, checks what came out and then updates the list of bodies. The result is
 * either the target's own record or a new one, depending on keepTarget. Bodies are added or
 * deleted only after the check for an empty result, so a step that fails there has not changed the
 * list.
 */
import { featureBodyId } from "#foundation/model/document/project-document.ts";
import type { BooleanFeature, BooleanOperation } from "#foundation/model/feature-kinds/document/boolean-and-move.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import { holdsVolume } from "#kernel/measures/solid-validity.ts";
import type { BodyRecord, EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { CombineOperation, KernelContext } from "#kernel/model/kernel-context.ts";
import { gatherPieces } from "#kernel/operations/pieces/join-pieces.ts";
import { requireBody } from "#kernel/references/require-body.ts";

import { changesNothing } from "./combine/changes-nothing.ts";
import { leavesLoosePiece } from "./combine/leaves-loose-piece.ts";

const OPERATIONS: Readonly<Record<BooleanOperation, CombineOperation>> = {
  union: "join",
  subtract: "cut",
  intersect: "intersect",
};
const EMPTY: Readonly<Record<BooleanOperation, string>> = {
  union: "Union: nothing would remain",
  subtract: "Subtract: nothing would remain",
  intersect: "Intersect: the bodies do not overlap; nothing would remain",
};

/** Unites a body with others, subtracts them from it or leaves what all have in common. */
export function evaluateBoolean(feature: BooleanFeature, state: EvaluationState, context: KernelContext): void {
  const { id, operation, keepTarget = false, keepTools = false } = feature;
  const target = requireBody(state, feature.targetBodyId);
  const tools = toolBodies(feature, state);
  // combine writes the new shape and faces into the record it is given. A kept target therefore
  // needs a second record, which starts from the same shape; otherwise it would be changed itself.
  const result: BodyRecord = keepTarget
    ? {
        id: featureBodyId(id),
        name: `${target.name} (${operation})`,
        color: target.color,
        createdBy: id,
        shape: target.shape,
        faces: target.faces,
        ...(target.faceStyles && { faceStyles: target.faceStyles }),
      }
    : target;

  // Kept because combine replaces both fields, and the warnings below compare the result with
  // them.
  const before = { shape: result.shape, faces: result.faces };
  // An intersection has to go by one tool after the other: together they would count as their union.
  for (const tool of operation === "intersect" ? tools : gatherPieces(context, tools)) {
    context.combine(result, tool, OPERATIONS[operation], id, state.featureOrder, true);
  }
  // Comes before the warnings, so an empty result fails and is not reported as a mere loose piece
  // or idle cut.
  if (!holdsVolume(context.volumeOf(result.shape))) throw new FeatureError(EMPTY[operation]);
  if (operation === "subtract" && changesNothing(context, before, result)) {
    const others = tools.length === 1 ? "the other body lies" : "the other bodies lie";
    context.warn(`Subtract: nothing is removed from "${target.name}": ${others} beside it`);
  }
  if (operation === "union" && leavesLoosePiece(context, before, result)) {
    context.warn(`Union: a loose piece is left beside "${target.name}"; move the bodies until they overlap`);
  }

  // A new body has to be entered into the state, while a changed target is there already and is
  // just marked as touched.
  if (keepTarget) context.addBody(state, result, target.color);
  else state.touch(target.id);
  if (keepTools) return;
  for (const tool of tools) state.bodies.delete(tool.id);
  // Has to follow the deletions, as it keeps the ids that still have a body.
  state.order = state.order.filter((bodyId) => state.bodies.has(bodyId));
}

function toolBodies({ targetBodyId, toolBodyIds }: BooleanFeature, state: EvaluationState): readonly BodyRecord[] {
  if (toolBodyIds.length === 0) throw new FeatureError("Select at least one tool body");
  // A set drops repeats, so two equal ids give a size of 1 against a length of 2.
  if (new Set(toolBodyIds).size < toolBodyIds.length) throw new FeatureError("A tool body is listed twice");
  return toolBodyIds.map((bodyId) => {
    // Were the target its own tool, a subtraction would leave nothing, and the deletion of the
    // tools would take the result with it.
    if (bodyId === targetBodyId) throw new FeatureError("A body cannot be combined with itself");
    return requireBody(state, bodyId);
  });
}
