/*
 * Plays studies by turning a time into a pose and writing it to the live pose with the source
 * "motion". Opening, seeking and each frame go through `showTime`, which clamps the time and
 * evaluates the study. The pose from before the first study is kept aside as a base and given back
 * on closing. Two listeners keep the player in step: one pauses it when something else poses the
 * parts, the other follows the document.
 */
import { clamp } from "#foundation/basics/math/clamp.ts";
import { clampDofValues, type DofValues } from "#foundation/model/assembly/kinematics/dof-values.ts";
import { studyPoseValues } from "#foundation/model/motion/evaluate-study.ts";
import { findMotionStudy, type MotionStudy } from "#foundation/model/motion/motion-study.ts";
import { currentAssembly } from "#store/assembly/commit-assembly.ts";
import { currentTransformContext } from "#store/assembly/current-scene.ts";
import { getPose, hasNewRest, poseStore, resetPose, setPose, type PoseState } from "#store/assembly/live-pose.ts";
import { documentStore } from "#store/document/document-store.ts";
import { createFrameLoop } from "#store/frame-loop.ts";
import { createStore } from "#store/observable.ts";

import { currentStudies } from "./commit-motion.ts";

export interface MotionPlayerState {
  readonly studyId: string | null;
  readonly playing: boolean;
  /** Seconds. */
  readonly time: number;
  readonly speed: number;
  /** Null: as the study says. */
  readonly loop: boolean | null;
  /** Why the study gives no pose at this time, or empty. */
  readonly problem: string;
}

/**
 * Leaves out `speed`, so the chosen speed outlasts closing and opening; only a new document sets
 * it back to 1.
 */
const CLOSED = { studyId: null, playing: false, time: 0, loop: null, problem: "" } as const;

/** Plays a study by writing the live pose. */
export const motionPlayerStore = createStore<MotionPlayerState>(() => ({ ...CLOSED, speed: 1 }));
const { getState: get, setState: set } = motionPlayerStore;

/** From before the first study was opened. */
let formerPose: PoseState | null = null;
const frames = createFrameLoop(advance);

export function currentMotionStudy(): MotionStudy | undefined {
  const { studyId } = get();
  return currentStudies().find(({ id }) => id === studyId);
}

/**
 * The player's own choice wins, even when it is false.
 */
export const isLooping = (study: MotionStudy, { loop }: Pick<MotionPlayerState, "loop">): boolean =>
  loop ?? study.loop === true;

function showTime(study: MotionStudy, t: number, base: DofValues = formerPose?.values ?? {}): void {
  // `|| 0` turns NaN into the start of the study.
  const time = clamp(t || 0, 0, study.duration);
  const pose = studyPoseValues(study, time, currentTransformContext().parameters, currentAssembly(), base);
  // With a problem the time still moves on, but the parts keep their last pose.
  set({ time, problem: "problem" in pose ? pose.problem : "" });
  if ("values" in pose) setPose(pose.values, "motion");
}

/** Paused. `base` stands for the former pose until another time is shown. */
export function openMotionStudy(ref: string, t = 0, base?: DofValues): void {
  const study = findMotionStudy(currentStudies(), ref);
  if (!study) return;
  // Only the first opening saves a pose: on a change of study the live pose is already the
  // player's own.
  formerPose ??= getPose();
  frames.stop();
  set({ ...CLOSED, studyId: study.id });
  showTime(study, t, base);
}

export function closeMotionStudy(): void {
  const pose = formerPose;
  // Clears `formerPose`, hence the copy above. The player is closed before the pose is written.
  forget();
  if (!pose) return;
  if (pose.source === null || pose.source === "motion") resetPose();
  else setPose(clampDofValues(currentAssembly(), pose.values), pose.source);
}

function forget(): void {
  formerPose = null;
  frames.stop();
  set(CLOSED);
}

export function seekMotion(t: number): void {
  const study = currentMotionStudy();
  if (study) showTime(study, t);
}

export function setMotionPlaying(playing: boolean): void {
  const study = currentMotionStudy();
  if (!study || playing === get().playing) return;
  // A study that stands at its end would stop again at the first frame. A looping one needs no
  // restart, because its time wraps.
  const restarts = playing && !isLooping(study, get()) && get().time >= study.duration;
  set({ playing, ...(restarts && { time: 0 }) });
  if (playing) frames.start();
  else frames.stop();
}

export const setMotionSpeed = (speed: number): void =>
  set({ speed: Number.isFinite(speed) ? clamp(speed, 0.1, 3) : 1 });

export const setMotionLoop = (loop: boolean | null): void => set({ loop });

function advance(seconds: number): void {
  const study = currentMotionStudy();
  if (!study) return frames.stop();
  const time = get().time + seconds * get().speed;
  const loops = isLooping(study, get());
  // Pauses first and then shows the end: 4.01 s of a 4 s study is clamped to 4. When looping, 5 s
  // becomes 1 s.
  if (!loops && time >= study.duration) setMotionPlaying(false);
  showTime(study, loops ? time % study.duration : time);
}

/** Otherwise the next frame would undo what a user or an agent has just posed. */
export function pauseWhenPosed(): void {
  poseStore.subscribe(({ source }) => {
    // The player's own writes pass; any other source, null included, pauses.
    if (source !== "motion") setMotionPlaying(false);
  });
}

export function keepPlayerWithDocument(): void {
  documentStore.subscribe((state, former) => {
    const { documentGeneration, assemblyDocument, parameters } = state;
    if (documentGeneration !== former.documentGeneration) {
      // The former pose belongs to the old document, so it is dropped and not given back.
      forget();
      return set({ speed: 1 });
    }
    if (get().studyId === null) return;
    if (hasNewRest(state, former)) formerPose = { values: {}, source: null };
    const study = currentMotionStudy();
    // The open study was deleted or undone.
    if (!study) return closeMotionStudy();
    const isEdited = assemblyDocument.motionStudies !== former.assemblyDocument.motionStudies;
    // What was posed by hand since waits to be recorded: a parameter does not take it away.
    const readsAnew = parameters !== former.parameters && (getPose().source === "motion" || get().problem !== "");
    // While playing, the next frame reads the changed study anyway.
    if ((isEdited || readsAnew) && !get().playing) showTime(study, get().time);
  });
}
