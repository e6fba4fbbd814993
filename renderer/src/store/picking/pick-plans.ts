/*
 * Keeps one shared table of pick plans by command id, where registering the same plan object again
 * is harmless but another object throws.
 */
import { BUILT_IN_PLANS } from "./built-in-plans.ts";
import type { PickPlan } from "./pick-plan.ts";

const plans = new Map(Object.entries(BUILT_IN_PLANS));

/** By command. */
export const PICK_PLANS: ReadonlyMap<string, PickPlan> = plans;

export function registerPickPlan(commandId: string, plan: PickPlan): void {
  const known = plans.get(commandId);
  if (known && known !== plan) throw new Error(`Pick plan of "${commandId}" is registered twice`);
  plans.set(commandId, plan);
}
