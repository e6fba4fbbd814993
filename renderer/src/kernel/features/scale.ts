/*
 * Scales bodies about a centre, either replacing their shape or adding scaled copies next to them.
 * One factor serves all three directions unless separate ones are given. Factors, centre and the
 * possibility of uneven scaling are checked before the first body is touched, and the bodies are
 * then handled one after another.
 */
import { copyBodyId } from "#foundation/model/document/project-document.ts";
import { copyNumber } from "#foundation/model/feature-kinds/modeling/copies/copy-numbers.ts";
import {
  MAX_SCALE_FACTOR,
  MIN_SCALE_FACTOR,
  type ScaleFeature,
} from "#foundation/model/feature-kinds/modeling/scale.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { replaceShape } from "#kernel/model/replace-shape.ts";
import { requireBodies } from "#kernel/references/require-body.ts";

import { isUniform, nonUniformScaleProblem, scaledBody } from "./placement/scale-body.ts";
import { addTransformedCopy } from "./transform-body.ts";

export async function evaluateScale(
  feature: ScaleFeature,
  state: EvaluationState,
  context: KernelContext,
): Promise<void> {
  const { id, bodyIds, factor, factors = [factor, factor, factor], center, copy } = feature;
  // NaN fails both comparisons, so it is refused too.
  if (!factors.every((part) => part >= MIN_SCALE_FACTOR && part <= MAX_SCALE_FACTOR)) {
    throw new FeatureError(`Scale factors must be between ${MIN_SCALE_FACTOR} and ${MAX_SCALE_FACTOR}`);
  }
  if (!center.every(Number.isFinite)) throw new FeatureError("The scale centre must be a point");
  const problem = isUniform(factors) ? null : nonUniformScaleProblem(context);
  if (problem) throw new FeatureError(problem);

  for (const [index, body] of requireBodies(state, bodyIds).entries()) {
    const names = { id: copyBodyId(id, copyNumber(feature, body.id, index)), name: `${body.name} (scaled)` };
    // Nothing to scale, so a body in place stays untouched; a copy is still due and is made
    // without any motion.
    if (factors.every((part) => part === 1)) {
      if (copy) addTransformedCopy(context, state, id, body, [], names);
      continue;
    }
    // oxlint-disable-next-line no-await-in-loop -- the library does one thing at a time
    const scaled = await scaledBody(context, state, id, body, center, factors);
    // The copy is a new body, so the face styles have to be handed over with it, just like the
    // colour; a body without styles adds no property.
    const look = body.faceStyles && { faceStyles: body.faceStyles };
    if (copy) context.addBody(state, { ...names, createdBy: id, ...scaled, ...look }, body.color);
    else replaceShape(state, body, scaled);
  }
}
