import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { isVec3 } from "#foundation/basics/values/value-tests.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";

let remembered: {
  readonly bodyId: string;
  readonly point: Vec3;
  readonly evaluation: WeakRef<EvaluationResult>;
} | null = null;

/** Keeps where a body, a face or an edge was clicked, for the tool that starts next; any other click forgets it. */
export function rememberPickPoint(item: SelectionItem | null, point: Vec3 | null, evaluation: EvaluationResult): void {
  remembered =
    item && "bodyId" in item && isVec3(point)
      ? { bodyId: item.bodyId, point, evaluation: new WeakRef(evaluation) }
      : null;
}

/** Where the body was last clicked; null once the model has been rebuilt, since it may have moved. */
export const lastPickPoint = (bodyId: string, evaluation: EvaluationResult): Vec3 | null =>
  remembered?.bodyId === bodyId && remembered.evaluation.deref() === evaluation ? remembered.point : null;
