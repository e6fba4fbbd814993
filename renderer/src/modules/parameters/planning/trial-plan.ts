import { getSketchSolver } from "#store/sketch-solver.ts";

import type { ParameterPlan, ParametricDocument, PlanRefusal } from "./parameter-plan.ts";
import { planParameterEdit } from "./plan-parameter-edit.ts";

/** The document with another value of one parameter, for looking at only: a refusal doesn't speak of changes. */
export async function planTrialValue(
  base: ParametricDocument,
  id: string,
  value: number,
): Promise<ParameterPlan | PlanRefusal> {
  const plan = await planParameterEdit(base, { id, value }, { allocateId, solver: getSketchSolver });
  return plan.ok ? plan : { ...plan, message: plan.message.replace(/ Nothing was changed\.$/u, "") };
}

function allocateId(): never {
  throw new Error("a trial never creates parameters");
}
