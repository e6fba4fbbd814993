import type { EvaluatedSketch } from "#foundation/model/evaluation/evaluated-sketch.ts";
import { countAsWritten } from "#foundation/model/references/follow-references.ts";
import type { SketchFeature } from "#foundation/model/sketch/sketch.ts";

import { findOffsets } from "../offset/find-offsets.ts";

const completed = new WeakMap<SketchFeature, SketchFeature>();

/**
 * Older files don't say which curves belong to which edges, and without that they follow few changes.
 * Adds what the kernel has found out about them, and the curves that were offset from them.
 */
export function withDrawnEdges(step: SketchFeature, { projections: statuses = [] }: EvaluatedSketch): SketchFeature {
  const edgesOf = new Map(statuses.flatMap(({ id, edges }) => (edges ? [[id, edges]] : [])));
  const known = completed.get(step);
  if (known || !step.projections?.some(({ id, edges }) => !edges && edgesOf.has(id))) return known ?? step;
  const projections = step.projections.map((projection) => {
    const edges = projection.edges ?? edgesOf.get(projection.id);
    if (!edges || projection.edges) return projection;
    const offsets = findOffsets(step, projection);
    return { ...projection, edges, ...(offsets.length > 0 && { offsets }) };
  });
  const present = { ...step, projections };
  completed.set(step, present);
  countAsWritten(present, step);
  return present;
}
