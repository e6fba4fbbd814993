import { findSketch } from "#foundation/model/evaluation/find-topology.ts";
import { selectionItemsEqual, type SelectionItem } from "#foundation/model/selection/selection-item.ts";

import { PICK_PLANS } from "./pick-plans.ts";
import type { PickContext } from "./pick-tests.ts";
import { findPlace, placeSelection, unfilledStep, type PlacedPicks } from "./place-pick.ts";

/** A command collecting its references, step by step. */
export interface PickSession extends PlacedPicks {
  readonly commandId: string;
  /** Shown in the tool card. */
  readonly problem: string | null;
}

const picksOf = ({ picks }: PickSession, step: number): readonly SelectionItem[] => picks[step] ?? [];

export const pickedItems = ({ picks }: PickSession): readonly SelectionItem[] => picks.flat();

/** Null for a command without a pick plan. Selected items that no step takes are left out. */
export function startPickSession(
  commandId: string,
  selection: readonly SelectionItem[],
  context: PickContext,
): PickSession | null {
  const plan = PICK_PLANS.get(commandId);
  if (!plan) return null;
  const useful = plan.needsProfile ? selection.filter((item) => !isOpenSketch(item, context)) : selection;
  const { step, picks } = placeSelection(plan, useful, context);
  return { commandId, step, picks, problem: null };
}

/** As a path or a guide is, which was drawn last and so is still selected. */
const isOpenSketch = (item: SelectionItem, { evaluation }: PickContext): boolean =>
  item.kind === "sketchProfile" && findSketch(evaluation, item.featureId)?.profiles.length === 0;

/** Whether the command could start picking with everything that is selected. */
export function selectionFitsPickPlan(
  commandId: string,
  selection: readonly SelectionItem[],
  context: PickContext,
): boolean {
  const plan = PICK_PLANS.get(commandId);
  return plan !== undefined && placeSelection(plan, selection, context).isComplete;
}

/** Takes a clicked item, or says in `problem` why not; a second click on a pick takes it away. */
export function acceptPick(session: PickSession, clicked: SelectionItem, context: PickContext): PickSession {
  const plan = PICK_PLANS.get(session.commandId);
  if (!plan) return session;
  const place = findPlace(plan, session, clicked, context, (step, pick) =>
    picksOf(session, step).some((held) => selectionItemsEqual(held, pick)),
  );
  if (typeof place === "string") return { ...session, problem: place };
  const { step, pick, isHeld, isSingle } = place;
  const others = isSingle ? [] : picksOf(session, step).filter((held) => !selectionItemsEqual(held, pick));
  const picks = session.picks.with(step, isHeld ? others : [...others, pick]);
  const next = isSingle && !isHeld ? step + 1 : step;
  // Steps that were chosen out of turn leave earlier ones open.
  const unfilled = next < plan.steps.length ? -1 : unfilledStep(plan, { picks });
  return { ...session, step: unfilled < 0 ? next : unfilled, picks, problem: null };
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

/** Whether enough is picked for a command that asks for a size next. */
export const isReadyForSize = (session: PickSession): boolean =>
  PICK_PLANS.get(session.commandId)?.asksForSize === true && advancePickSession(session).done;

/** Whether the last step was filled by a click, so that nobody needs to press Next. */
export function isPickSessionDone(session: PickSession): boolean {
  const plan = PICK_PLANS.get(session.commandId);
  return plan !== undefined && session.step >= plan.steps.length && unfilledStep(plan, session) < 0;
}

/** The next click is tried for this step first. */
export const choosePickStep = (session: PickSession, step: number): PickSession => ({
  ...session,
  step,
  problem: null,
});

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
