/*
 * Adds the editing of parameters to the document store. An edit goes through editParameter, which
 * plans it, has the kernel try the planned features and commits them with applyParameterPlan;
 * upserting, renaming, deleting and the slider's commit take the same path. Edits begun with no
 * tool running take turns. A plan fits only the features and parameters it was made from, so a
 * change in between calls for a new plan. Refusals are returned with a message instead of being
 * thrown.
 */
import { oneAtATime } from "#foundation/basics/values/one-at-a-time.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { ExpressionUsage } from "#foundation/model/parameters/usages.ts";
import { activeFeatures } from "#store/document/evaluation/active-features.ts";
import { newRecordId } from "#store/document/new-record-id.ts";
import { isSketchSessionOpen } from "#store/document/sketch-session-probe.ts";
import { defineStoreSlice, type StoreSliceContext } from "#store/document/store-slice.ts";
import type { ChangeInProgress } from "#store/document/until-undone.ts";
import { getSketchSolver } from "#store/sketch-solver.ts";
import { TOOL_IS_ACTIVE } from "#store/tools/active-tool.ts";

import type { ParameterChange, ParameterEdit } from "./planning/parameter-change.ts";
import type { ParameterPlan, PlanRefusal } from "./planning/parameter-plan.ts";
import { planParameterEdit, usagesOf } from "./planning/plan-parameter-edit.ts";
import { renameInStudies } from "./planning/rename-in-studies.ts";
import { sliderFields, type SliderFields } from "./slider-preview.ts";
import { sweepFields, type SweepFields } from "./sweep/sweep-actions.ts";

type AppliedPlan = Pick<ParameterPlan, "ok" | "id" | "resolvedSketchIds" | "changedFeatureIds">;
/**
 * A refusal made in this slice has just a message; one that comes from planning may carry further
 * details.
 */
type Refusal = Pick<PlanRefusal, "ok" | "message"> & Partial<PlanRefusal>;

export type ParameterOutcome = AppliedPlan | Refusal;

interface ParameterActions extends SliderFields<ParameterOutcome>, SweepFields {
  parameterUsages(parameterId: string): readonly ExpressionUsage[];
  planParameterChange(change: ParameterChange): Promise<ParameterPlan | PlanRefusal>;
  /** One step of undo. `evaluation` is what the kernel made of the plan's steps, if it was asked. */
  applyParameterPlan(
    plan: ParameterPlan | PlanRefusal,
    options?: { readonly evaluation?: EvaluationResult | null },
  ): ParameterOutcome;
  /** Plans the change, has the kernel try it and applies it. Null when it is undone meanwhile. */
  editParameter(change: ParameterChange): Promise<ParameterOutcome | null>;
  upsertParameter(fields: ParameterEdit): Promise<ParameterOutcome | null>;
  renameParameter(parameterId: string, name: string): Promise<ParameterOutcome | null>;
  deleteParameter(parameterId: string): Promise<ParameterOutcome | null>;
}

/**
 * Also a signal: planAndApply compares a refusal's message with this text to decide whether to
 * plan again.
 */
const CHANGED_MEANWHILE = "The document changed meanwhile; try again.";
/** The document may change while a change is planned. */
const MAX_ATTEMPTS = 3;

const refuse = (message: string): Refusal => ({ ok: false, message });

export const parametersSlice = defineStoreSlice<ParameterActions>((set, get, context) => {
  /** A value that is typed while the model is rebuilt with the one before must be the last to land. */
  const inTurn = oneAtATime();
  const editAgain = async (change: ParameterChange): Promise<void> => {
    const outcome = await get().editParameter(change);
    // The field that it was typed into no longer waits for an answer.
    if (outcome && !outcome.ok) set({ kernelNotice: outcome.message });
  };
  // An open sketch session isn't recorded in activeTool, so both have to be asked.
  const isToolRunning = (): boolean => get().activeTool !== null || isSketchSessionOpen();

  // Plans anew in each attempt, because the document may be replaced while the kernel tries the
  // plan. If a step is renamed meanwhile, the first plan is refused with CHANGED_MEANWHILE and the
  // second starts from the renamed step. Gives null once the change is over, so that nothing is
  // committed after it was undone.
  async function planAndApply(
    change: ParameterChange,
    { isOver, beforeTool }: ChangeInProgress<ParameterOutcome>,
  ): Promise<ParameterOutcome | null> {
    for (let attempt = 0; attempt < MAX_ATTEMPTS && !isOver(); attempt += 1) {
      // oxlint-disable-next-line no-await-in-loop -- each attempt follows from the one before
      const plan = await get().planParameterChange(change);
      if (!plan.ok) return plan;
      // If a tool begins while the kernel is still at work, the plan is applied at that point
      // without its verdict. No evaluation is passed, as there is none yet.
      beforeTool(() => {
        const applied = get().applyParameterPlan(plan);
        return applied.ok ? applied : null;
      });
      // oxlint-disable-next-line no-await-in-loop
      const check = await checkParameterPlan(context, plan, isOver);
      // Must come before the check is read: once the change is over, checkParameterPlan may answer
      // ok without having tried anything.
      if (isOver()) return null;
      if (isToolRunning()) {
        // It was typed before the tool began, which may have kept the kernel from trying it.
        // oxlint-disable-next-line no-await-in-loop
        await context.whenNoToolRuns();
        // The loop's increment turns this into 0, so waiting for a tool uses up none of the
        // attempts.
        attempt = -1;
        continue;
      }
      if (!check.ok) return check;
      const result = get().applyParameterPlan(plan, check);
      // Only an outdated plan is worth another attempt. Other refusals would come again and go
      // straight to the caller.
      if (result.ok || result.message !== CHANGED_MEANWHILE) return result;
    }
    return isOver() ? null : refuse("The document keeps changing; try again.");
  }

  return {
    ...sliderFields(
      {
        get: () => get().parameterSlider,
        set: (parameterSlider) => set({ parameterSlider }),
        commit: (id, value) => get().editParameter({ id, value }),
      },
      context,
    ),
    ...sweepFields((parameterSweep) => set({ parameterSweep }), context),
    parameterUsages(parameterId) {
      const parameter = get().parameters.find(({ id }) => id === parameterId);
      // An unknown id gives the same empty list as a parameter that nothing reads.
      return parameter ? usagesOf(get(), parameter.name) : [];
    },
    // Changes nothing in the store. The arrays read here are the ones that applyParameterPlan
    // later expects to find unchanged.
    planParameterChange(change) {
      const { features, parameters } = get();
      return planParameterEdit({ features, parameters }, change, {
        allocateId: () => newRecordId("param", 8, parameters),
        solver: getSketchSolver,
      });
    },
    applyParameterPlan(plan, { evaluation } = {}) {
      if (!plan.ok) return plan;
      const { id, base, features, parameters, resolvedSketchIds, changedFeatureIds } = plan;
      const current = get();
      if (isToolRunning()) return refuse(TOOL_IS_ACTIVE);
      // Compared by reference. Committing a plan made from older arrays would overwrite whatever
      // replaced them.
      if (current.features !== base.features || current.parameters !== base.parameters)
        return refuse(CHANGED_MEANWHILE);
      // A new parameter has no old name, so the studies are left alone. A deleted one has no new
      // name: undefined is passed on, and a study that reads the parameter answers with a refusal.
      const [oldName, newName] = [base.parameters, parameters].map((list) => list.find((each) => each.id === id)?.name);
      const studies = current.assemblyDocument.motionStudies;
      const motionStudies = oldName && oldName !== newName ? renameInStudies(studies, oldName, newName) : studies;
      // A string is the reason for a refusal. It is handled before the first commit, so that
      // features and parameters stay untouched too.
      if (typeof motionStudies === "string") return refuse(motionStudies);
      // Taken before both commits, so that squashHistory can join the document's change and that
      // of the studies into one step of undo.
      const mark = current.markHistory();
      // Seeded ahead of the commit, so that the kernel's result is on hand when these features
      // become the document's.
      if (evaluation) context.seedEvaluation(features, evaluation);
      context.commitDocument({ features, parameters });
      // Another writer's lease refuses the commit, and tells the user so itself.
      if (get().parameters !== parameters) return refuse("Somebody else is working on this document.");
      if (motionStudies !== studies && current.commitAssemblyDocument({ motionStudies })) current.squashHistory(mark);
      return { ok: true, id, resolvedSketchIds, changedFeatureIds };
    },
    editParameter: (change) =>
      context.untilUndone(
        async (progress) => {
          // Without the queue, a slow trial of an earlier value could end after a later one and
          // overwrite it.
          if (!isToolRunning()) return inTurn(() => planAndApply(change, progress));
          // Planned although it can't be applied now, so that a refusal of the change itself is
          // reported ahead of the one about the tool.
          const plan = await get().planParameterChange(change);
          return plan.ok ? refuse(TOOL_IS_ACTIVE) : plan;
        },
        () => void editAgain(change),
      ),
    upsertParameter: (fields) => get().editParameter(fields),
    renameParameter: (id, name) => get().editParameter({ id, name }),
    deleteParameter: (id) => get().editParameter({ delete: id }),
  };
});

/** Has the kernel rebuild the plan's steps: none may fail that worked before. */
async function checkParameterPlan(
  { getState, hasKernel, evaluateCheck }: StoreSliceContext,
  { features }: ParameterPlan,
  isOver: () => boolean,
): Promise<{ readonly ok: true; readonly evaluation: EvaluationResult | null } | Refusal> {
  if (!hasKernel()) return { ok: true, evaluation: null };
  // The stored evaluation is the baseline for telling new failures from old ones, so it is read
  // only after the computation under way has settled.
  await getState().whenSettled();
  if (isOver()) return { ok: true, evaluation: null };
  const { rollbackBefore, evaluation, evaluationError } = getState();
  const active = activeFeatures(features, rollbackBefore);
  const trial = await evaluateCheck(active);
  if (trial.kind === "cancelled") return refuse(trial.message);
  if (trial.kind === "failed") return refuse(`The CAD kernel failed: ${trial.message}`);
  if (trial.kind === "busy") return refuse("The CAD kernel is busy; try again.");
  const { errors } = trial.result;
  // Where the document could not be computed, nobody knows which steps failed before.
  const [first, ...others] = features.filter(
    ({ id }) => !evaluationError && errors[id] !== undefined && evaluation.errors[id] === undefined,
  );
  if (first) {
    // With three steps newly failing, the message names the first and adds "(and 2 more)".
    const more = others.length > 0 ? ` (and ${others.length} more)` : "";
    return refuse(`${first.name} would fail: ${errors[first.id]}${more}. Nothing was changed.`);
  }
  // After a rollback, the trial covers only part of the features. Its result must not be seeded as
  // the evaluation of them all, so it is dropped.
  return { ok: true, evaluation: active === features ? trial.result : null };
}
