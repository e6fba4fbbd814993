/*
 * Answers a request for a study at a time: it looks the study up, works out the pose values at
 * that time and passes them on as a request of kind "pose". A failure on the way comes back as a
 * problem text.
 */
import { provideBodyTransforms, type BodyTransformSource } from "../body-transforms/body-transforms.ts";

import { studyPoseValues } from "./evaluate-study.ts";
import { findMotionStudy, missingStudyText } from "./motion-study.ts";

/** Where a study puts the bodies at a time. What it does not drive is at rest. */
export const motionTransformSource: BodyTransformSource = {
  kind: "motion",
  module: "motion",
  provide(request, context) {
    if (request.kind !== "motion") return { problem: "Not a motion source" };
    const { assembly, motionStudies } = context.assemblyDocument;
    const study = findMotionStudy(motionStudies, request.studyId);
    if (!study) return { problem: missingStudyText(motionStudies, request.studyId) };
    // The negated test also refuses NaN, which `request.t < 0` would let through.
    if (!(request.t >= 0)) return { problem: "t must be ≥ 0 s" };
    const pose = studyPoseValues(study, request.t, context.parameters, assembly);
    return "problem" in pose ? pose : provideBodyTransforms({ kind: "pose", values: pose.values }, context);
  },
};
