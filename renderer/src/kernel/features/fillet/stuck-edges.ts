import type { FeatureOrder } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";

import { isSmooth } from "./is-smooth.ts";
import { linkedEdges, onlyEdges } from "./linked-edges.ts";
import { plainBlend, type BlendFeature } from "./plain-blend.ts";
import type { SelectedEdges } from "./select-edges.ts";

/**
 * The first edges that fail by themselves, with all that hang together with them: what doesn't help these can't help all.
 * Null where all edges hang together, or fail only beside others.
 */
export function stuckEdges(
  feature: BlendFeature,
  featureOrder: FeatureOrder,
  context: KernelContext,
  selected: SelectedEdges,
  spare: () => SelectedEdges,
): SelectedEdges | null {
  const groups = linkedEdges(context, selected);
  const isStuck = (group: readonly number[]): boolean =>
    !group.every((edge) => isSmooth(context, selected, edge)) &&
    typeof plainBlend(feature, featureOrder, context, onlyEdges(spare(), group)) === "string";
  const stuck = groups.length > 1 && groups.find(isStuck);
  return stuck ? onlyEdges(selected, stuck) : null;
}
