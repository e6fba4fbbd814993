import { featureBodyId } from "#foundation/model/document/project-document.ts";
import type { BodyOperation } from "#foundation/model/feature-kinds/body-operation.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import { holdsVolume } from "#kernel/measures/solid-validity.ts";
import type { BodyRecord, EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { requireBody, targetBodyOrLast } from "#kernel/references/require-body.ts";

import { changesNothing } from "./combine/changes-nothing.ts";
import { leavesLoosePiece } from "./combine/leaves-loose-piece.ts";
import { matchingRod } from "./combine/matching-rod.ts";

/** What a step that makes a solid says of its use. */
export interface OperationFeature {
  readonly id: string;
  /** "new" when absent. */
  readonly operation?: BodyOperation;
  /** Without it, the body touched last. */
  readonly targetBodyId?: string;
  /** Further bodies to cut. */
  readonly targetBodyIds?: readonly string[];
}

export interface OperationOptions {
  /** For a new body. */
  readonly bodyName: string;
  /** For a new body; without it, the next in turn. */
  readonly color?: string | undefined;
  /** The failure when the piece and the target have nothing in common. */
  readonly missed: (targetName: string) => string;
  /** What is cut away or joined, as a warning calls it when it misses the target. */
  readonly piece: string;
}

/** The wording for a kind of step with that label; its new body is called like the step. */
export const labelled = (
  { name, resultBodyName }: { readonly name: string; readonly resultBodyName?: string },
  label: string,
): OperationOptions => ({
  bodyName: resultBodyName ?? (name.trim() || label),
  missed: (target) => `Intersect: the ${label.toLowerCase()} does not overlap "${target}"`,
  piece: label.toLowerCase(),
});

/**
 * Makes a body of the piece, or joins it to the target, cuts it away or leaves only what both have in common. Answers
 * the new body or the target.
 */
export function applyOperationMode(
  context: KernelContext,
  state: EvaluationState,
  { id, operation = "new", targetBodyId, targetBodyIds = [] }: OperationFeature,
  { shape, faces }: NamedShape,
  { bodyName, color, missed, piece: pieceName }: OperationOptions,
): BodyRecord {
  const target = operation === "new" ? null : targetBodyOrLast(state, targetBodyId);
  if (operation === "new" || (operation === "join" && !target)) {
    return context.addBody(state, { id: featureBodyId(id), name: bodyName, createdBy: id, shape, faces }, color);
  }
  if (!target) throw new FeatureError(`Nothing to ${operation}: the document has no body`);

  const others = operation === "cut" ? targetBodyIds.filter((bodyId) => bodyId !== target.id) : [];
  let isIdle = operation !== "intersect";
  for (const body of [target, ...others.map((bodyId) => requireBody(state, bodyId))]) {
    const before: Pick<BodyRecord, "shape" | "faces"> = { shape: body.shape, faces: body.faces };
    const piece = matchingRod(context, body, { shape, faces }, operation === "cut");
    context.combine(body, piece, operation, id, state.featureOrder, true);
    if (operation === "intersect" && !holdsVolume(context.volumeOf(body.shape))) {
      Object.assign(body, before);
      throw new FeatureError(missed(body.name));
    }
    isIdle &&= changesNothing(context, before, body);
    if (operation !== "intersect" && leavesLoosePiece(context, before, body)) {
      context.warn(
        operation === "join"
          ? `Join: the ${pieceName} leaves a loose piece beside "${body.name}"; move or lengthen it until they overlap, or make it a new body`
          : `Cut: the ${pieceName} cuts a loose piece off "${body.name}"; make it smaller, or use Split to make that a body`,
      );
    }
    state.touch(body.id);
  }
  if (isIdle) {
    const [label, effect] = operation === "cut" ? ["Cut", "removes nothing from"] : ["Join", "adds nothing to"];
    context.warn(`${label}: the ${pieceName} ${effect} "${target.name}"; point it the other way, or move it`);
  }
  return target;
}
