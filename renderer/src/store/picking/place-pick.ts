import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";

import type { PickPlan, PickStep } from "./pick-plan.ts";
import type { PickContext, Picks } from "./pick-tests.ts";

export interface PlacedPicks {
  /** The number of steps once the last one is filled. */
  readonly step: number;
  /** One list for each step. */
  readonly picks: Picks;
}

/** The step that takes an item, and what it keeps of it. */
interface Place {
  readonly step: number;
  readonly pick: SelectionItem;
  /** The step has this pick already. */
  readonly isHeld: boolean;
  /** The pick replaces the one before it, and the next step follows. */
  readonly isSingle: boolean;
}

type HoldsPick = (step: number, pick: SelectionItem) => boolean;

/** The first step that still needs picks; -1 when every one has enough. */
export const unfilledStep = ({ steps }: PickPlan, { picks }: Pick<PlacedPicks, "picks">): number =>
  steps.findIndex(({ min }, step) => (picks[step]?.length ?? 0) < min);

/**
 * Offers the item to the current step, then to those behind it as long as the steps before them have enough. Answers
 * the current step's refusal when none takes it.
 */
export function findPlace(
  plan: PickPlan,
  placed: PlacedPicks,
  item: SelectionItem,
  context: PickContext,
  holds: HoldsPick,
): Place | string {
  const current = Math.min(placed.step, plan.steps.length - 1);
  const unfilled = unfilledStep(plan, placed);
  const last = unfilled < 0 ? plan.steps.length - 1 : Math.max(unfilled, current);
  let refusal = "";
  for (const [index, step] of plan.steps.entries()) {
    if (index < current || index > last) continue;
    const place = placeInStep(step, index, placed.picks, item, context, holds);
    if (typeof place !== "string") return place;
    refusal ||= place;
  }
  return refusal;
}

function placeInStep(
  { normalize, prompt, accept, role, max }: PickStep,
  step: number,
  picks: Picks,
  item: SelectionItem,
  context: PickContext,
  holds: HoldsPick,
): Place | string {
  const pick = normalize ? normalize(item) : item;
  if (!pick) return prompt;
  const isSingle = max === 1;
  if (holds(step, pick)) return { step, pick, isHeld: true, isSingle };
  const refusal = accept(pick, picks, context);
  if (refusal !== null) return refusal;
  const isFull = !isSingle && (picks[step]?.length ?? 0) >= max;
  return isFull ? `At most ${max} for ${role}.` : { step, pick, isHeld: false, isSingle };
}

interface PlacedSelection extends PlacedPicks {
  /** Every selected item became a pick, or stands for one, as several faces stand for their body. */
  readonly isComplete: boolean;
}

/** Places all that is selected; there may be thousands of faces, and menus ask for it with every selection. */
export function placeSelection(
  plan: PickPlan,
  selection: readonly SelectionItem[],
  context: PickContext,
): PlacedSelection {
  const picks: SelectionItem[][] = plan.steps.map(() => []);
  const held = plan.steps.map(() => new Set<string>());
  let currentStep = 0;
  let isComplete = true;
  for (const item of selection) {
    const holds: HoldsPick = (step, pick) => held[step]?.has(JSON.stringify(pick)) ?? false;
    const place = findPlace(plan, { step: currentStep, picks }, item, context, holds);
    if (typeof place === "string") {
      isComplete = false;
      continue;
    }
    const { step, pick, isHeld, isSingle } = place;
    if (isHeld) continue;
    if (isSingle && picks[step]?.pop()) {
      held[step]?.clear();
      isComplete = false;
    }
    picks[step]?.push(pick);
    held[step]?.add(JSON.stringify(pick));
    currentStep = isSingle ? step + 1 : step;
  }
  return { step: currentStep, picks, isComplete };
}
