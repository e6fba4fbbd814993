import { rememberLast } from "#foundation/basics/values/remember-last.ts";
import {
  hasBodyTransformSource,
  provideBodyTransforms,
  type BodyTransformContext,
  type BodyTransforms,
  type PoseValues,
} from "#foundation/model/body-transforms/body-transforms.ts";
import { getPose } from "#store/assembly/live-pose.ts";

/** Where a pose puts the bodies before they explode, null for rest, or why it can't. */
export function poseTransformsFor(
  values: PoseValues | undefined,
  context: BodyTransformContext,
): { readonly base: BodyTransforms | null } | { readonly problem: string } {
  if (!values || Object.values(values).every((value) => value === 0)) return { base: null };
  if (!hasBodyTransformSource("pose")) return { problem: "Posing needs the assembly module" };
  const answer = provideBodyTransforms({ kind: "pose", values }, context);
  if ("problem" in answer) return answer;
  return { base: answer.transforms.size > 0 ? answer.transforms : null };
}

/** The very same map for the same pose and model: scenes are remembered by it. */
const livePose = rememberLast(poseTransformsFor);

export function livePoseTransforms(context: BodyTransformContext): BodyTransforms | null {
  const pose = livePose(getPose().values, context);
  return "base" in pose ? pose.base : null;
}
