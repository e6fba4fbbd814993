/*
 * Plans a video without drawing it: how many frames it has, how long it lasts, and what each frame
 * shows. A request is sent to one of two planners by the kind of its content, and both answer a
 * function that computes a frame from its index alone, so frames can be asked for in any order.
 * The first and the last frame of a longer video fall exactly on the start and the end.
 */
import { clamp } from "#foundation/basics/math/clamp.ts";
import { byIdOrName } from "#foundation/basics/values/by-id-or-name.ts";
import type { BodyTransformContext } from "#foundation/model/body-transforms/body-transforms.ts";
import { phaseCount, type ExplodeView } from "#foundation/model/explode/explode-view.ts";
import { findMotionStudy } from "#foundation/model/motion/motion-study.ts";

import { VideoPlanError } from "./video-errors.ts";
import type { ExplodeMotion, VideoContent, VideoRequest } from "./video-request.ts";

export type PlannedFrame =
  /** `position` counts the phases of the view that are done; the camera turns about the model by `orbitDeg`. */
  | { readonly kind: "explode"; readonly position: number; readonly orbitDeg: number }
  /** `t` in seconds. */
  | { readonly kind: "motion"; readonly studyId: string; readonly t: number };

export interface VideoPlan {
  readonly frameCount: number;
  readonly fps: number;
  readonly seconds: number;
  /** Null for a motion study. */
  readonly view: ExplodeView | null;
  readonly frameAt: (index: number) => PlannedFrame;
}

/** How long the exploded model stands still before it comes together again. */
export const EXPLODE_COLLAPSE_HOLD_S = 0.5;
/**
 * The largest share of a video that the pause may take. Without it, short steps would leave hardly
 * any time for the movement.
 */
const LONGEST_HOLD = 0.3;

type Documents = Pick<BodyTransformContext, "assemblyDocument">;

export function planVideoFrames(request: VideoRequest, { assemblyDocument }: Documents): VideoPlan {
  const { content, fps } = request;
  // Written as a negation so that NaN, which fails both comparisons, is refused too.
  if (!(fps >= 1 && fps <= 120)) throw new VideoPlanError("fps must be in 1 … 120");
  return content.kind === "motion"
    ? planStudy(request, content, assemblyDocument)
    : planExplosion(request, content, assemblyDocument);
}

function planStudy(
  { fps, seconds: wanted }: VideoRequest,
  { study: ref, from = 0, to }: Extract<VideoContent, { readonly kind: "motion" }>,
  { motionStudies }: Documents["assemblyDocument"],
): VideoPlan {
  const study = findMotionStudy(motionStudies, ref);
  if (!study) throw new VideoPlanError(`No motion study "${ref}"`, "notFound");
  const length = (to ?? study.duration) - from;
  // An empty range, such as from 3 to 3, still lasts one frame.
  const seconds = wanted ?? Math.max(1 / fps, length);
  const frameCount = Math.max(1, Math.round(seconds * fps));
  return {
    frameCount,
    fps,
    seconds,
    view: null,
    // The step between frames is the length over frameCount − 1, so the last frame shows the end.
    // The divisor is at least 1, since a single frame would otherwise divide 0 by 0.
    frameAt: (index) => ({
      kind: "motion",
      studyId: study.id,
      t: from + (length * index) / Math.max(1, frameCount - 1),
    }),
  };
}

function planExplosion(
  { fps, seconds: wanted, secondsPerStep = 1 }: VideoRequest,
  { kind, view: ref }: Extract<VideoContent, { readonly kind: ExplodeMotion }>,
  { explodeViews }: Documents["assemblyDocument"],
): VideoPlan {
  const view = byIdOrName(explodeViews, ref);
  if (!view) throw new VideoPlanError(`No exploded view "${ref}"`, "notFound");
  const phases = phaseCount(view);
  if (phases === 0) throw new VideoPlanError(`The view "${view.name}" has no steps and no automatic spread`);
  const returns = kind === "explodeCollapse";
  // Three phases of a second each that also come back take 3 × 1 × 2 + 0.5 = 6.5 seconds.
  const natural = phases * secondsPerStep * (returns ? 2 : 1) + (returns ? EXPLODE_COLLAPSE_HOLD_S : 0);
  const seconds = wanted ?? natural;
  // At least two frames, so that both ends are shown and the division by frameCount − 1 below
  // cannot be by zero.
  const frameCount = Math.max(2, Math.round(seconds * fps));
  // As shares of the video. The pause grows and shrinks with it.
  const hold = returns ? Math.min(EXPLODE_COLLAPSE_HOLD_S / natural, LONGEST_HOLD) : 0;
  // One phase of a second gives a pause of 0.5 / 2.5 = 0.2 and 0.4 for each way. At 0.1 seconds a
  // step the pause would be 0.5 / 0.7, is held to 0.3, and leaves 0.35.
  const half = (1 - hold) / 2;
  // Maps the share of time to the share of the explosion. The last one rises above 1 in the
  // middle, and cutting it off at 1 is what makes the model stand still.
  const explodedAt: Readonly<Record<ExplodeMotion, (time: number) => number>> = {
    explode: (time) => time,
    orbitExplode: (time) => time,
    collapse: (time) => 1 - time,
    explodeCollapse: (time) => Math.min(time, 1 - time) / half,
  };
  return {
    frameCount,
    fps,
    seconds,
    view,
    frameAt(index) {
      const time = index / (frameCount - 1);
      return {
        kind: "explode",
        position: phases * clamp(explodedAt[kind](time), 0, 1),
        orbitDeg: kind === "orbitExplode" ? 360 * time : 0,
      };
    },
  };
}
