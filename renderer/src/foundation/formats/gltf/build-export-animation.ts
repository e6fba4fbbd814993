/*
 * Turns a request for a motion study or an exploded view into sampled keys that a glTF file can
 * carry. The name or id is looked up in the assembly document, a default length is worked out, and
 * sampleExportAnimation then calls back for the body transforms at each time. Both branches differ
 * only in how a time in seconds becomes a pose: a study is asked for its own time, a view for its
 * progress.
 */
import { byIdOrName } from "#foundation/basics/values/by-id-or-name.ts";
import { isString } from "#foundation/basics/values/value-tests.ts";
import { requireBodyTransforms, type BodyTransformContext } from "#foundation/model/body-transforms/body-transforms.ts";
import { phaseCount } from "#foundation/model/explode/explode-view.ts";
import { findMotionStudy } from "#foundation/model/motion/motion-study.ts";

import { sampleExportAnimation, type ExportAnimation } from "./node-animation.ts";

/** How far the view is exploded, by the share of the time that has passed. */
const PROGRESS = {
  explode: (share: number) => share,
  collapse: (share: number) => 1 - share,
  // Out and back in one run: a share of 0.25 gives 0.5, 0.5 gives 1 and 1 gives 0 again.
  explodeCollapse: (share: number) => 1 - Math.abs(1 - 2 * share),
};

/** Views and studies are named by id or by name. */
export type AnimationRequest = { readonly fps?: number; readonly seconds?: number } & (
  | { readonly explode: string; readonly content?: keyof typeof PROGRESS }
  | { readonly study: string; readonly start?: number }
);

/** What people call a view or a study. */
export const recordName = ({ id, name }: { readonly id: string; readonly name?: unknown }): string =>
  isString(name) && name !== "" ? name : id;

/** Fails with a message for the user. */
export function buildExportAnimation(request: AnimationRequest, context: BodyTransformContext): ExportAnimation {
  const { motionStudies, explodeViews } = context.assemblyDocument;
  const { fps = 30 } = request;
  if ("study" in request) {
    const study = findMotionStudy(motionStudies, request.study);
    if (!study) throw new Error(`No motion study "${request.study}"`);
    // The rest of the study by default: a duration of 4 with a start of 1 gives 3 s. A start at or
    // past the end still leaves one frame, since the sampler refuses a length of zero.
    const { start = 0, seconds = Math.max(1 / fps, study.duration - start) } = request;
    return sampleExportAnimation(recordName(study), { fps, seconds }, (time) =>
      requireBodyTransforms({ kind: "motion", studyId: study.id, t: start + time }, context),
    );
  }
  const view = byIdOrName(explodeViews, request.explode);
  if (!view) throw new Error(`No exploded view "${request.explode}"`);
  const phases = phaseCount(view);
  // Without this check the default length below would be 0, and the sampler's message would not
  // name the view.
  if (phases === 0) throw new Error(`The view "${recordName(view)}" has no steps`);
  // One second for each phase, and twice that for the way out and back, so three phases take 3 s
  // or 6 s at the same pace.
  const { content = "explode", seconds = content === "explodeCollapse" ? 2 * phases : phases } = request;
  return sampleExportAnimation(recordName(view), { fps, seconds }, (time) =>
    requireBodyTransforms({ kind: "explode", viewId: view.id, progress: PROGRESS[content](time / seconds) }, context),
  );
}
