/*
 * Holds the state of the motion bar and runs its two kernel jobs, the clearance check and the
 * search for limits, one at a time. A run waits for the document to settle, sweeps the target and
 * stores a report, a proposal or an error. `currentRun` marks the run whose result still counts:
 * cancelling clears it, and a run that finds itself replaced writes nothing. Changes to the
 * document or to the parts' bodies drop the outcome and stop a run that has started.
 */
import { vecDistance } from "#foundation/basics/math/vec3.ts";
import { errorText } from "#foundation/basics/text/error-text.ts";
import type { Range } from "#foundation/model/assembly/assembly-document.ts";
import {
  clampDofValues,
  dofValue,
  setDofValue,
  type DofValues,
} from "#foundation/model/assembly/kinematics/dof-values.ts";
import { assemblyDofs, backDrivenDofs, dofsById } from "#foundation/model/assembly/kinematics/dofs.ts";
import { joinBounds } from "#foundation/model/evaluation/join-bounds.ts";
import type { KernelClient } from "#kernel/client/kernel-client.ts";
import { currentAssembly } from "#store/assembly/commit-assembly.ts";
import { currentTransformContext } from "#store/assembly/current-scene.ts";
import { getPose, setPose } from "#store/assembly/live-pose.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { documentStore } from "#store/document/document-store.ts";
import { activeFeatures } from "#store/document/evaluation/active-features.ts";
import { settledDocument } from "#store/document/settled-document.ts";
import { itemsStore } from "#store/items-store.ts";
import { notify } from "#store/notices.ts";
import { createStore } from "#store/observable.ts";

import { commitDofLimits, currentStudies } from "./commit-motion.ts";
import { MotionSweepError } from "./motion-errors.ts";
import { closeMotionStudy, motionPlayerStore, openMotionStudy, setMotionPlaying } from "./player.ts";
import { findDofLimits, type LimitProposal } from "./sweep/find-limits.ts";
import { sweepMotionClearance, type MotionSweepEnvironment, type MotionSweepReport } from "./sweep/sweep-motion.ts";

export type MotionCheckTarget =
  | { readonly kind: "study"; readonly studyId: string }
  | { readonly kind: "dof"; readonly dof: string };

export interface MotionCheckState {
  readonly barOpen: boolean;
  readonly checkOpen: boolean;
  readonly target: MotionCheckTarget | null;
  /** Millimetres. */
  readonly minClearance: number;
  readonly running: "check" | "limits" | null;
  /** From 0 to 1. */
  readonly progress: number;
  /**
   * Passed on from the sweep's progress reports; back to 0 when a run begins or is cancelled.
   */
  readonly exactCalls: number;
  readonly report: MotionSweepReport | null;
  readonly proposal: LimitProposal | null;
  readonly error: string | null;
  /** The last run was cancelled. */
  readonly stopped: boolean;
}

const NO_OUTCOME = { report: null, proposal: null, error: null, stopped: false } as const;
const IDLE = { running: null, progress: 0, exactCalls: 0 } as const;
/**
 * Leaves out `minClearance`, so the chosen gap outlives a change of document.
 */
const CLOSED = { barOpen: false, checkOpen: false, target: null, ...IDLE, ...NO_OUTCOME } as const;

/** The motion bar, with its clearance check and its search for limits. */
export const motionCheckStore = createStore<MotionCheckState>(() => ({ ...CLOSED, minClearance: 0.2 }));
const { getState: get, setState: set } = motionCheckStore;

/**
 * While this is null, a run ends with an error text in place of a result.
 */
let kernel: KernelClient | null = null;
/** Until it has started, a run waits for the model and is not upset by its changes. */
let currentRun: { readonly controller: AbortController; hasStarted: boolean } | null = null;
/** Where the joints stood that the last run did not move. */
let basePose: DofValues = {};

export function setMotionKernel(client: KernelClient): void {
  kernel = client;
}

export const openMotionBar = (): void => set({ barOpen: true });

export function closeMotionBar(): void {
  closeMotionCheck();
  set({ barOpen: false });
  closeMotionStudy();
}

/**
 * Couplings are passed over, so the default is a joint's own motion; null when the assembly has no
 * joint.
 */
export function firstJointTarget(): MotionCheckTarget | null {
  const dof = assemblyDofs(currentAssembly()).find(({ kind }) => kind !== "coupling");
  return dof ? { kind: "dof", dof: dof.id } : null;
}

/** The chosen one while the document has it. */
export function usableTarget(): MotionCheckTarget | null {
  const { studyId } = motionPlayerStore.getState();
  const { target } = get();
  // With no target at all, the second branch looks for the id undefined and finds none.
  const exists =
    target?.kind === "dof"
      ? dofsById(currentAssembly()).has(target.dof)
      : currentStudies().some(({ id }) => id === target?.studyId);
  if (exists) return target;
  // Next in line is the study in the player, then the first joint.
  return studyId === null ? firstJointTarget() : { kind: "study", studyId };
}

/** A run keeps its target. */
export const openMotionCheck = (target = usableTarget()): void =>
  set({ barOpen: true, checkOpen: true, ...(!currentRun && { target, ...NO_OUTCOME }) });

export function closeMotionCheck(): void {
  // Has to come first: cancelling sets `stopped`, which the reset below takes back, so the card
  // does not reopen with a note about a cancelled run.
  cancelMotionCheck();
  set({ checkOpen: false, ...NO_OUTCOME });
}

/**
 * A report answers for one target and one gap, so a change of either throws it away.
 */
export const setMotionCheckTarget = (target: MotionCheckTarget): void => set({ target, ...NO_OUTCOME });

export function setMotionCheckMinClearance(minClearance: number): void {
  // NaN, infinite and negative input is ignored and the former gap stays; 0 is accepted.
  if (Number.isFinite(minClearance) && minClearance >= 0) set({ minClearance, ...NO_OUTCOME });
}

function motionSweepEnvironment(state: DocumentState, signal: AbortSignal): MotionSweepEnvironment {
  // Thrown inside the `try` of `run`, so it arrives in the state as `error`.
  if (!kernel) throw new MotionSweepError("The CAD kernel is still loading", "unsupported");
  return {
    context: currentTransformContext(state),
    features: activeFeatures(state.features, state.rollbackBefore),
    kernel,
    signal,
    onProgress(progress, exactCalls) {
      // A sweep may still report after it was cancelled, which would write over the progress that
      // `cancelMotionCheck` has reset.
      if (!signal.aborted) set({ progress, exactCalls });
    },
  };
}

/**
 * Wraps either job: claims the single slot, waits for the model, does the work and stores the
 * outcome, unless the slot was taken away meanwhile. Errors end up in the state and do not reject
 * the promise.
 */
async function run(
  running: "check" | "limits",
  work: (environment: MotionSweepEnvironment, base: DofValues) => Promise<Partial<MotionCheckState>>,
): Promise<void> {
  // A second start is ignored, not queued.
  if (currentRun) return;
  const own = { controller: new AbortController(), hasStarted: false };
  currentRun = own;
  // Outlives the run, because `showCollidingPose` needs the same base for the joints that the
  // sweep left alone.
  basePose = getPose().values;
  set({ ...IDLE, ...NO_OUTCOME, running });
  let outcome: Partial<MotionCheckState>;
  try {
    // The bodies must be those of the steps that the kernel is asked about.
    const state = await settledDocument();
    // From here on a change of the model makes the result worthless, so `dropOutcome` cancels the
    // run. Before this line, the wait itself takes in such changes.
    own.hasStarted = true;
    outcome = { ...(await work(motionSweepEnvironment(state, own.controller.signal), basePose)), progress: 1 };
  } catch (error) {
    outcome = { error: errorText(error) };
  }
  // The run was cancelled, and perhaps another has begun; this outcome must not overwrite the
  // newer state.
  if (currentRun !== own) return;
  currentRun = null;
  set({ ...outcome, running: null });
}

export const motionOfTarget = (target: MotionCheckTarget): { readonly dof: string } | { readonly study: string } =>
  target.kind === "dof" ? { dof: target.dof } : { study: target.studyId };

/**
 * The card asks for no range. A slider without limits that will do goes as far as the model is long, where its parts are
 * past each other.
 */
function rangeOfSlider(
  id: string,
  willDo: (limits: Range) => boolean = () => true,
): { readonly from?: number; readonly to?: number } {
  const dof = dofsById(currentAssembly()).get(id);
  const bounds = joinBounds(documentStore.getState().evaluation.bodies);
  // An empty range leaves the sweep to its own defaults. That goes for turns, for a model without
  // bounds and for limits that will do.
  if (dof?.unit !== "mm" || !bounds || (dof.limits && willDo(dof.limits))) return {};
  // Bounds of 100 × 60 × 20 have a diagonal of 118.3, so the slider goes from −119 to 119.
  const length = Math.ceil(vecDistance(bounds.min, bounds.max));
  return { from: -length, to: length };
}

/** Limits are searched from rest in both directions. */
const leavesRest = ([lo, hi]: Range): boolean => lo < 0 && hi > 0;

export async function runMotionCheck(): Promise<void> {
  // Read before the wait, so the run keeps the target and the gap it was started with.
  const { target, minClearance } = get();
  if (!target) return;
  await run("check", async (environment, base) => ({
    report: await sweepMotionClearance(
      { ...motionOfTarget(target), ...(target.kind === "dof" && rangeOfSlider(target.dof)), base, minClearance },
      environment,
    ),
  }));
}

export async function runFindLimits(): Promise<void> {
  const { target, minClearance } = get();
  // A study has no limits of its own to search for.
  if (target?.kind !== "dof") return;
  await run("limits", async (environment, base) => ({
    proposal: await findDofLimits(
      target.dof,
      { ...rangeOfSlider(target.dof, leavesRest), base, minClearance },
      environment,
    ),
  }));
}

export function cancelMotionCheck(): void {
  // Without a run nothing changes, so `stopped` is not set by a mere closing of the card.
  if (!currentRun) return;
  currentRun.controller.abort();
  // This is what makes `run` discard whatever the aborted work still returns or throws.
  currentRun = null;
  set({ ...IDLE, stopped: true });
}

export function applyLimitProposal(): void {
  const { proposal } = get();
  if (!proposal) return;
  try {
    commitDofLimits(proposal.dof, proposal.limits);
    // Reached when the commit went through. If it throws, the proposal stays in the state beside
    // the error and can be applied again.
    set(NO_OUTCOME);
  } catch (error) {
    set({ error: errorText(error) });
  }
}

/** With the other joints as they stood during the check, whatever has moved them since. */
export function showCollidingPose(): void {
  const { target, report } = get();
  const at = report?.firstViolation?.at;
  // Compared with undefined because a collision at 0 is a valid place to show.
  if (!target || at === undefined) return;
  // For a study, `at` is a time within it and not a joint value.
  if (target.kind === "study") return openMotionStudy(target.studyId, at, basePose);
  // Playback would move the joints away from the pose set below.
  setMotionPlaying(false);
  const assembly = currentAssembly();
  setPose(clampDofValues(assembly, setDofValue(assembly, basePose, target.dof, at)), "user");
  // The check went beyond the limits of the coupling that drives the joint; the view can't.
  const driver = backDrivenDofs(assembly).get(target.dof);
  // Clamping leaves the coupling exactly on its limit, so equality is enough. With a gear of 0.5
  // and a coupling held to ±90, a collision at 60° asks for 120, gets 90, and the joint stops at
  // 45°. Nothing is said when the sweep had no clear pose before the collision.
  if (
    driver?.limits.includes(dofValue(getPose().values, driver.couplingId)) &&
    report?.firstViolation?.lastClear !== null
  ) {
    notify("The limits of its coupling stop the joint before that pose.", "warning");
  }
}

/** What was found for another model must not be taken for this one. */
function dropOutcome(): void {
  // Closing the card has already cleared the outcome.
  if (!get().checkOpen) return;
  // The change may have removed the target's joint or study, so the target is chosen anew.
  set({ ...NO_OUTCOME, target: usableTarget() });
  // Comes after the reset, so that `stopped` stays set and tells why there is no result.
  if (currentRun?.hasStarted) cancelMotionCheck();
}

/**
 * Meant to be called once: it subscribes and hands back nothing to unsubscribe with. The
 * comparisons go by identity, so an edit counts when it replaces the object.
 */
export function keepCheckWithDocument(): void {
  documentStore.subscribe((state, former) => {
    if (state.documentGeneration !== former.documentGeneration) {
      // Before `CLOSED`, which clears the `stopped` that cancelling leaves.
      cancelMotionCheck();
      set(CLOSED);
    } else if (
      state.features !== former.features ||
      state.evaluation !== former.evaluation ||
      state.parameters !== former.parameters ||
      state.assemblyDocument.assembly !== former.assemblyDocument.assembly ||
      state.assemblyDocument.motionStudies !== former.assemblyDocument.motionStudies
    ) {
      dropOutcome();
    }
  });
  // The parents say which part a body belongs to, so regrouping changes what moves although the
  // document stays the same.
  itemsStore.subscribe(({ parent }, former) => {
    if (parent !== former.parent) dropOutcome();
  });
}
