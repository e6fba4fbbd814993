import { selectionItemsEqual, type SelectionItem } from "#foundation/selection/selection-item.ts";

import type { PickPlan, PickStep } from "./pick-plan.ts";
import { PICK_PLANS } from "./pick-plans.ts";
import type { PickContext, Picks } from "./pick-tests.ts";

/** A command collecting its references, step by step. */
export interface PickSession {
  readonly commandId: string;
  /** The number of steps once the last one is filled. */
  readonly step: number;
  readonly picks: Picks;
  /** Shown in the tool card. */
  readonly problem: string | null;
}

const picksOf = ({ picks }: PickSession, step: number): readonly SelectionItem[] => picks[step] ?? [];

export const pickedItems = ({ picks }: PickSession): readonly SelectionItem[] => picks.flat();

/** The first step that still needs picks; -1 when every one has enough. */
const unfilledStep = ({ steps }: PickPlan, session: PickSession): number =>
  steps.findIndex(({ min }, step) => picksOf(session, step).length < min);

const emptySession = (commandId: string, { steps }: PickPlan): PickSession => ({
  commandId,
  step: 0,
  picks: steps.map(() => []),
  problem: null,
});

/** Null for a command without a pick plan. Selected items that no step takes are left out. */
export function startPickSession(
  commandId: string,
  selection: readonly SelectionItem[],
  context: PickContext,
): PickSession | null {
  const plan = PICK_PLANS.get(commandId);
  if (!plan) return null;
  let session = emptySession(commandId, plan);
  for (const item of selection) {
    const answer = offerToSteps(plan, session, item, context, keepHeld);
    if (typeof answer !== "string") session = answer;
  }
  return session;
}

/** Whether the command could start picking with everything that is selected. */
export function selectionFitsPickPlan(
  commandId: string,
  selection: readonly SelectionItem[],
  context: PickContext,
): boolean {
  const plan = PICK_PLANS.get(commandId);
  if (!plan) return false;
  let session = emptySession(commandId, plan);
  for (const item of selection) {
    const answer = offerToSteps(plan, session, item, context, keepHeld);
    if (typeof answer === "string") return false;
    const replacesAnother = answer !== session && countPicks(answer) === countPicks(session);
    if (replacesAnother) return false;
    session = answer;
  }
  return true;
}

const countPicks = ({ picks }: PickSession): number => picks.reduce((count, { length }) => count + length, 0);

/** Takes a clicked item, or says in `problem` why not; a second click on a pick takes it away. */
export function acceptPick(session: PickSession, pick: SelectionItem, context: PickContext): PickSession {
  const plan = PICK_PLANS.get(session.commandId);
  if (!plan) return session;
  const answer = offerToSteps(plan, session, pick, context, dropHeld);
  return typeof answer === "string" ? { ...session, problem: answer } : answer;
}

/** What an item does that the step holds already. */
type WhenHeld = (session: PickSession, step: number, index: number) => PickSession;

/** Several faces of a body may be selected, each standing for the body. */
const keepHeld: WhenHeld = (session) => session;

const dropHeld: WhenHeld = (session, step, index) => ({
  ...session,
  step,
  picks: session.picks.with(step, picksOf(session, step).toSpliced(index, 1)),
  problem: null,
});

/** Offers the pick to the current step, then to those behind it once the steps before them have enough. */
function offerToSteps(
  plan: PickPlan,
  session: PickSession,
  pick: SelectionItem,
  context: PickContext,
  whenHeld: WhenHeld,
): PickSession | string {
  const current = Math.min(session.step, plan.steps.length - 1);
  const unfilled = unfilledStep(plan, session);
  const last = unfilled < 0 ? plan.steps.length - 1 : Math.max(unfilled, current);
  let refusal = "";
  for (const [index, step] of plan.steps.entries()) {
    if (index < current || index > last) continue;
    const answer = offerToStep(step, index, session, pick, context, whenHeld);
    if (typeof answer !== "string") return answer;
    refusal ||= answer;
  }
  return refusal;
}

function offerToStep(
  { normalize, accept, prompt, role, max }: PickStep,
  step: number,
  session: PickSession,
  clicked: SelectionItem,
  context: PickContext,
  whenHeld: WhenHeld,
): PickSession | string {
  const pick = normalize ? normalize(clicked) : clicked;
  if (!pick) return prompt;
  const held = picksOf(session, step);
  const heldAt = held.findIndex((item) => selectionItemsEqual(item, pick));
  if (heldAt >= 0) return whenHeld(session, step, heldAt);
  const refusal = accept(pick, session.picks, context);
  if (refusal !== null) return refusal;
  const isSingle = max === 1;
  const picks = isSingle ? [pick] : [...held, pick];
  if (picks.length > max) return `At most ${max} for ${role}.`;
  return {
    ...session,
    step: isSingle ? step + 1 : step,
    picks: session.picks.with(step, picks),
    problem: null,
  };
}

/** What Next does; `done` once the command can start. */
export function advancePickSession(session: PickSession): { readonly session: PickSession; readonly done: boolean } {
  const plan = PICK_PLANS.get(session.commandId);
  if (!plan) return { session, done: false };
  const { step } = session;
  const current = plan.steps[step];
  if (current && picksOf(session, step).length < current.min) {
    return { session: { ...session, problem: current.prompt }, done: false };
  }
  const unfilled = unfilledStep(plan, session);
  if (unfilled > step) return { session: { ...session, step: unfilled, problem: null }, done: false };
  if (unfilled >= 0) return { session: { ...session, step: unfilled }, done: false };
  return step + 1 < plan.steps.length
    ? { session: { ...session, step: step + 1, problem: null }, done: false }
    : { session, done: true };
}

/** Whether the last step was filled by a click, so that nobody needs to press Next. */
export function isPickSessionDone(session: PickSession): boolean {
  const plan = PICK_PLANS.get(session.commandId);
  return plan !== undefined && session.step >= plan.steps.length && unfilledStep(plan, session) < 0;
}

export const removePick = (session: PickSession, step: number, index: number): PickSession => ({
  ...session,
  step: Math.min(session.step, step),
  picks: session.picks.with(step, picksOf(session, step).toSpliced(index, 1)),
  problem: null,
});

/** Exchanges the picks of two steps: a boolean's first tool body becomes its target, for example. */
export function swapPickSteps(session: PickSession): PickSession {
  const plan = PICK_PLANS.get(session.commandId);
  if (!plan?.swap) return session;
  const [first, second] = plan.swap;
  const incoming = picksOf(session, second);
  if (incoming.length === 0) return session;
  const moved = plan.steps[first]?.max === 1 ? incoming.slice(0, 1) : incoming;
  const picks = session.picks
    .with(first, moved)
    .with(second, [...picksOf(session, first), ...incoming.slice(moved.length)]);
  return { ...session, picks, problem: null };
}

/** Single curves of a sketch can be clicked now. */
export const stepTakesSketchCurves = ({ commandId, step }: PickSession): boolean =>
  PICK_PLANS.get(commandId)?.steps[step]?.sketchCurves ?? false;
