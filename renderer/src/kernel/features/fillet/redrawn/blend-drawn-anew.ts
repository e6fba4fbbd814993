import { readStepShape } from "#kernel/exchange/step/read-step-shape.ts";
import { writeStepShape } from "#kernel/exchange/step/write-step-shape.ts";
import { endsAttempts } from "#kernel/library/describe-error.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { facesOf, solidsOf } from "#kernel/library/shapes.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { inOrderOf } from "#kernel/operations/solids/sew-faces.ts";

import { findLongerEdges } from "../find-longer-edges.ts";
import { plainBlend, type BlendFeature } from "../plain-blend.ts";
import type { SelectedEdges } from "../select-edges.ts";

/**
 * Blends the edges on the body as a file would hold it. What steps leave behind differs from that in the order of edges,
 * in the way that angles grow and in last digits, over which the library may fail to find where a blend ends. Null where
 * that is not all that is wrong.
 */
export function blendDrawnAnew(
  feature: BlendFeature,
  { featureOrder }: EvaluationState,
  context: KernelContext,
  selected: SelectedEdges,
): NamedShape | null {
  const { body } = selected;
  try {
    const shape = drawnAnew(context.oc, body.shape);
    const on = shape && findLongerEdges(context, selected, { shape, faces: body.faces });
    const blended = on && plainBlend(feature, featureOrder, context, on);
    return blended && typeof blended !== "string" ? blended : null;
  } catch (error) {
    if (endsAttempts(context.oc, error)) throw error;
    return null;
  }
}

/** Null where that would be another body. */
function drawnAnew(oc: Oc, shape: TopoDS_Shape): TopoDS_Shape | null {
  const file = writeStepShape(oc, shape);
  const [solid, another] = file ? solidsOf(oc, readStepShape(oc, file)) : [];
  const faces = facesOf(oc, shape);
  return solid && !another && facesOf(oc, solid).length === faces.length ? inOrderOf(oc, solid, faces) : null;
}
