import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";

import { plainBlend, type BlendFeature } from "../plain-blend.ts";
import { turnArcsInCorners } from "../redrawn/turn-arcs.ts";
import type { SelectedEdges } from "../select-edges.ts";

/** Rounds edges whose arcs run out of the inner corners; null where none had to be turned, or it fails all the same. */
export function filletFromCorners(
  feature: BlendFeature,
  { featureOrder }: EvaluationState,
  context: KernelContext,
  selected: SelectedEdges,
): NamedShape | null {
  const on = feature.kind === "fillet" ? turnArcsInCorners(context, selected) : null;
  const rounded = on && plainBlend(feature, featureOrder, context, on);
  return typeof rounded === "string" ? null : rounded;
}
