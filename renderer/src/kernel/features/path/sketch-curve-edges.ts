import { curvePoint } from "#foundation/geometry/curves/curve.ts";
import { entityCurves, sketchCurves } from "#foundation/model/sketch/entity-curves.ts";
import { entityMap } from "#foundation/model/sketch/sketch.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { TopoDS_Edge } from "#kernel/library/oc.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import { reworded } from "#kernel/model/failing-as.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { requireSketch } from "#kernel/references/require-sketch.ts";
import { pieceEdges } from "#kernel/sketches/piece-edges.ts";

/**
 * New edges along curves of a sketch, in the order of the ids; without ids, along all that are no construction
 * geometry. Messages call the curves by the word.
 */
export function sketchCurveEdges(
  context: Pick<KernelContext, "oc" | "isFailure" | "describeError">,
  state: EvaluationState,
  sketchId: string,
  ids: readonly string[] | undefined,
  word = "curve",
): readonly TopoDS_Edge[] {
  const { name, frame, entities } = requireSketch(state, sketchId);
  const byId = entityMap({ entities });
  return [...(ids ?? new Set(sketchCurves({ entities }).map(({ entityId }) => entityId)))].flatMap((id) => {
    const entity = byId.get(id);
    const curves = entity ? entityCurves(byId, entity) : [];
    if (curves.length === 0) throw new FeatureError(`Missing reference: ${word} "${id}" of "${name}"`);
    return reworded(context, `The ${word} "${id}" could not be built`, () =>
      curves.flatMap(({ curve }) => {
        // Without its ends a spline would count as closed.
        const ends = curve.kind === "bezier" && { start: curvePoint(curve, 0), end: curvePoint(curve, 1) };
        return pieceEdges(context.oc, frame, { entityId: id, curve, ...ends });
      }),
    );
  });
}
