/*
 * Turns the joint values of the live pose into matrices for the bodies that the 3D view moves.
 * While a pose is active, `transforms` asks for them with the current scene; otherwise it answers
 * null. Results are kept twice, so that the view sees little change: the last answer is remembered
 * for its inputs, and matrices that stay the same keep their identity.
 */
import { rememberLast } from "#foundation/basics/values/remember-last.ts";
import type { DofValues } from "#foundation/model/assembly/kinematics/dof-values.ts";
import { provideBodyTransforms, type BodyTransformContext } from "#foundation/model/body-transforms/body-transforms.ts";
import { currentTransformContext } from "#store/assembly/current-scene.ts";
import { getPose, isPosed, poseStore } from "#store/assembly/live-pose.ts";
import { documentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";
import { subscribeToValue } from "#store/observable.ts";
import type { SceneTransformSource } from "#view/extensions/body-transforms.ts";
import { keepMatrices } from "#view/extensions/kept-matrices.ts";
import type { BodyTransforms } from "#view/scene/scene-inputs.ts";

const shown = keepMatrices();

const transformsAt = rememberLast((values: DofValues, context: BodyTransformContext): BodyTransforms | null => {
  const answer = provideBodyTransforms({ kind: "pose", values }, context);
  // An answer without transforms becomes an empty map, which moves nothing but still differs from
  // the null of no pose.
  return shown("transforms" in answer ? answer.transforms : new Map());
});

const transforms = (): BodyTransforms | null =>
  isPosed() ? transformsAt(getPose().values, currentTransformContext()) : null;

/** Hands the live pose to the 3D view. */
export const shownPose: SceneTransformSource = {
  id: "pose",
  order: 100,
  transforms,
  subscribe: (onChange) => subscribeToValue([poseStore, documentStore, itemsStore], transforms, onChange),
};
