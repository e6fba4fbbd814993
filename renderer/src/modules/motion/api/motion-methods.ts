/*
 * Implements the motion methods of the agent API: editing studies, evaluating or showing one at a
 * time, and sweeping for clearance or joint limits. The handlers share one wrapper that turns
 * motion errors into API errors, and study edits add a write guard and a wait for the document to
 * settle. Evaluation and sweeps work on a snapshot of model, features and kernel taken for the
 * call, while showing a study acts on the live player. Sweeps are bound both to a time budget and
 * to the project they began in.
 */
import { numbersIn } from "#foundation/basics/values/fields-of.ts";
import { isBoolean, isFiniteNumber, isRecord, isString } from "#foundation/basics/values/value-tests.ts";
import { assemblyDofs, unknownDofIds } from "#foundation/model/assembly/kinematics/dofs.ts";
import { studyPoseValues, studyProblems, studyTime } from "#foundation/model/motion/evaluate-study.ts";
import type { MotionStudy } from "#foundation/model/motion/motion-study.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import { refusedEditError } from "#interface/agent-api/errors/error-makers.ts";
import { requireDofs } from "#interface/agent-api/references/require-dofs.ts";
import { budgetSignal } from "#interface/agent-api/session/budget-signal.ts";
import type { ApiHandler, ApiHandlerContext, ApiParams } from "#interface/agent-api/session/handler-context.ts";
import { QueryCancelledError } from "#kernel/client/query-cancelled-error.ts";
import type { ApiMethod, ApiMethodSpec } from "#store/api/api-contribution.ts";
import { currentAssembly } from "#store/assembly/commit-assembly.ts";
import { currentTransformContext } from "#store/assembly/current-scene.ts";
import { getPose } from "#store/assembly/live-pose.ts";
import { transformContextOf } from "#store/assembly/transform-context-of.ts";
import { onOtherProject } from "#store/document/on-other-project.ts";

import { commitDofLimits, commitMotionStudy, currentStudies, deleteMotionStudy } from "../commit-motion.ts";
import { openMotionBar } from "../motion-check-store.ts";
import { MotionEditError, MotionError } from "../motion-errors.ts";
import { motionPlayerStore, openMotionStudy } from "../player.ts";
import { poseToRecord } from "../study-actions.ts";
import {
  createMotionStudy,
  recordStudyKeys,
  requireMotionStudy,
  updateMotionStudy,
  type StudyFields,
} from "../study-edits.ts";
import { sweepOptionsOf } from "../sweep-params.ts";
import { findDofLimits } from "../sweep/find-limits.ts";
import { poseSourceTransforms, sweepMotionClearance, type MotionSweepEnvironment } from "../sweep/sweep-motion.ts";

import { placedBodiesPayload, roundSweepResult, transformsPayload } from "./motion-payloads.ts";
import {
  CREATE_SPEC,
  DELETE_SPEC,
  EVALUATE_SPEC,
  FIND_LIMITS_SPEC,
  LIST_SPEC,
  RECORD_KEY_SPEC,
  SHOW_SPEC,
  SWEEP_BUDGET_MS,
  SWEEP_SPEC,
  UPDATE_SPEC,
} from "./motion-specs.ts";

const method = (spec: ApiMethodSpec, handler: ApiHandler): ApiMethod => ({
  spec,
  async handler(context: ApiHandlerContext, params, name) {
    try {
      // The await is needed: a promise returned as it is would reject outside this try, and its
      // motion error would get past the catch. It also lets a handler be synchronous, as that of
      // the list is.
      return await handler(context, params, name);
    } catch (error) {
      // Only motion errors are reworded and given the hint; all others, such as an `ApiError`
      // thrown by a handler, go on unchanged.
      if (!(error instanceof MotionError)) throw error;
      const hint = "motion.studies.list returns the studies and the DOFs; assembly.get the joints.";
      throw refusedEditError(error, hint);
    }
  },
});

/**
 * Has to run before a commit, as it throws inside a transaction or when the document cannot be
 * written.
 */
function guardWrite(context: ApiHandlerContext, name: string): void {
  context.ensureNoTx(name, "Commit or cancel the transaction first; a study edit is one undo step on its own.");
  context.ensureWritable();
}

/**
 * Wraps a synchronous commit. What `commit` returns is passed on as `study`: the study itself, or
 * its id after a deletion.
 */
const studyEdit = (spec: ApiMethodSpec, commit: (params: ApiParams) => MotionStudy | string): ApiMethod =>
  method(spec, async (context, params, name) => {
    guardWrite(context, name);
    const study = commit(params);
    // The revision is read only after the document has settled, so that the caller gets the one
    // that goes with the edit.
    await context.state().whenSettled();
    return { study, revision: context.revision() };
  });

/**
 * Looks the study up anew at each call.
 */
const namedStudy = ({ study }: ApiParams): MotionStudy => requireMotionStudy(currentStudies(), String(study));

/** The tracks are validated when the study is committed. */
const studyFields = ({ name, duration, loop, tracks }: ApiParams): StudyFields => ({
  ...(isString(name) && { name }),
  ...(isFiniteNumber(duration) && { duration }),
  ...(isBoolean(loop) && { loop }),
  ...(Array.isArray(tracks) && { tracks }),
});

async function environmentOf(api: ApiHandlerContext, params: ApiParams): Promise<MotionSweepEnvironment> {
  // Unknown DOFs in the pose are refused before the evaluation is waited for.
  if (isRecord(params.pose)) requireDofs(params.pose, currentAssembly());
  // Nothing is awaited between these two, so they belong together.
  const model = { evaluation: await api.readEvaluation(params), features: api.activeFeatures(params) };
  // The evaluation and features that were read for this call are spread last, so they win over
  // those in the store's state.
  return { context: transformContextOf({ ...api.state(), ...model }), features: model.features, kernel: api.kernel };
}

/** When another project is opened, the kernel cancels only what it is at, and not what a sweep would ask next. */
async function sweepHere<Result>(
  budget: AbortSignal,
  sweep: (signal: AbortSignal) => Promise<Result>,
): Promise<Result> {
  // A controller of its own tells leaving the project apart from running out of time, which
  // `AbortSignal.any` alone would blend into one.
  const left = new AbortController();
  const stop = onOtherProject(() => left.abort());
  try {
    const result = await sweep(AbortSignal.any([budget, left.signal]));
    // A sweep may still resolve after the abort. Its result belongs to the project that was left,
    // so it is dropped here and the catch below reports a cancelled query.
    left.signal.throwIfAborted();
    return result;
  } catch (error) {
    throw left.signal.aborted ? new QueryCancelledError("the sweep") : error;
  } finally {
    // Runs on success and failure alike, or each sweep would leave a listener behind.
    stop();
  }
}

export const MOTION_METHODS: Readonly<Record<string, ApiMethod>> = {
  "motion.studies.list": method(LIST_SPEC, ({ revision }) => {
    // The parameters are needed to find the problems of the studies' formulas.
    const { parameters } = currentTransformContext();
    const { studyId, time, playing } = motionPlayerStore.getState();
    const withProblems = (study: MotionStudy) => ({ ...study, problems: studyProblems(study, parameters) });
    return {
      revision: revision(),
      studies: currentStudies().map(withProblems),
      dofs: assemblyDofs(currentAssembly()).map(({ id, kind, unit, limits }) => ({ id, kind, unit, limits })),
      playing: studyId === null ? null : { study: studyId, time, playing },
    };
  }),
  "motion.studies.create": studyEdit(CREATE_SPEC, ({ id, ...fields }) =>
    commitMotionStudy(createMotionStudy(currentStudies(), { ...(isString(id) && { id }), ...studyFields(fields) })),
  ),
  "motion.studies.update": studyEdit(UPDATE_SPEC, (params) =>
    commitMotionStudy(updateMotionStudy(namedStudy(params), studyFields(params))),
  ),
  "motion.studies.delete": studyEdit(DELETE_SPEC, (params) => {
    // The id is taken from the study found first, since `study` in the parameters may be a name
    // and the lookup would fail after the deletion.
    const study = namedStudy(params);
    deleteMotionStudy(study);
    return study.id;
  }),
  "motion.studies.recordKey": studyEdit(RECORD_KEY_SPEC, (params) => {
    const study = namedStudy(params);
    // Without explicit values, the current pose is recorded.
    const values = isRecord(params.values) ? numbersIn(params.values) : poseToRecord(study);
    const unknown = unknownDofIds(currentAssembly(), values);
    // Refuses the whole call, so no key is recorded for the known DOFs either. With the unknown
    // ids a and b the text reads: Unknown DOF "a", "b".
    if (unknown.length > 0) throw new MotionEditError(`Unknown DOF "${unknown.join('", "')}"`, "notFound");
    return commitMotionStudy(recordStudyKeys(study, Number(params.t), values));
  }),
  "motion.evaluate": method(EVALUATE_SPEC, async (api, params) => {
    const [study, t] = [namedStudy(params), Number(params.t)];
    const { context } = await environmentOf(api, params);
    const pose = studyPoseValues(study, t, context.parameters, context.assemblyDocument.assembly);
    // A study that cannot be evaluated is an error here, not a result with gaps.
    if ("problem" in pose) throw new ApiError("invalidParams", pose.problem);
    const transforms = poseSourceTransforms(pose.values, context);
    // The matrices are sent unless `transforms` is exactly false; the body boxes are worked out
    // from them in either case.
    return {
      study: study.id,
      t,
      studyTime: studyTime(study, t),
      values: pose.values,
      ...(params.transforms !== false && { transforms: transformsPayload(transforms) }),
      ...placedBodiesPayload(context.bodies, transforms),
      problems: studyProblems(study, context.parameters),
    };
  }),
  "motion.show": method(SHOW_SPEC, (_, params) => {
    const { id } = namedStudy(params);
    // Opening comes first, because the time and values in the answer are read back from the player
    // and the live pose.
    openMotionStudy(id, Number(params.t ?? 0));
    openMotionBar();
    return { study: id, t: motionPlayerStore.getState().time, values: getPose().values };
  }),
  "motion.sweep": method(SWEEP_SPEC, async (api, params) => {
    await api.kernelReady();
    const environment = await environmentOf(api, params);
    // The caller may set the budget; otherwise it is `SWEEP_BUDGET_MS`.
    const report = await sweepHere(budgetSignal(params, SWEEP_BUDGET_MS), (signal) =>
      sweepMotionClearance(sweepOptionsOf(params), { ...environment, signal }),
    );
    return roundSweepResult(report);
  }),
  "motion.findLimits": method(FIND_LIMITS_SPEC, async (api, params, name) => {
    await api.kernelReady();
    const applied = params.apply === true;
    // The rights are checked before the search, so a caller who may not write does not wait
    // minutes for a refusal.
    if (applied) {
      api.requireCapability("document.write", `${name} {apply: true}`);
      guardWrite(api, name);
    }
    // Gears that mesh can take an hour, in which the client could ask for nothing else. Each way gets the time of a sweep.
    const budget = budgetSignal({}, 2 * SWEEP_BUDGET_MS);
    const environment = await environmentOf(api, params);
    // Noted before the search starts, for the comparison below: 7 here and 8 afterwards means that
    // the limits were found on a model that has changed.
    const revision = api.revision();
    const search = sweepHere(budget, (signal) =>
      findDofLimits(String(params.dof), sweepOptionsOf(params), { ...environment, signal }),
    );
    const { sweeps, ...proposal } = await search.catch((error: unknown) => {
      // Only a spent budget is reported as lack of time. A search stopped by a change of project,
      // with budget left, keeps its own error.
      if (!budget.aborted) throw error;
      throw new ApiError("cancelled", "The search for limits ran out of time", {
        hint: "Search a narrower range (from, to), or with a coarser step.",
      });
    });
    // Without `apply` the limits are only proposed, and a document that changed meanwhile is no
    // conflict.
    if (applied) {
      // A search takes long enough for the user to change the model.
      if (api.revision() !== revision) throw new ApiError("conflict", "The document changed during the search");
      commitDofLimits(proposal.dof, proposal.limits);
      await api.state().whenSettled();
    }
    // Only the sweeps are rounded here; the proposed limits are returned just as they were
    // committed.
    const rounded = { lo: roundSweepResult(sweeps.lo), hi: roundSweepResult(sweeps.hi) };
    return { ...proposal, applied, revision: api.revision(), sweeps: rounded };
  }),
};
