import type { Matrix4 } from "#foundation/basics/math/matrix4.ts";
import { rememberLast } from "#foundation/basics/values/remember-last.ts";
import type { DofValues } from "#foundation/model/assembly/kinematics/dof-values.ts";
import { provideBodyTransforms, type BodyTransformContext } from "#foundation/model/body-transforms/body-transforms.ts";
import { currentTransformContext } from "#store/assembly/current-scene.ts";
import { getPose, isPosed, poseStore } from "#store/assembly/live-pose.ts";
import { documentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";
import type { SceneTransformSource } from "#view/extensions/body-transforms.ts";
import type { BodyTransforms } from "#view/scene/scene-inputs.ts";

let shown: BodyTransforms | null = null;

/** A body that stays where it was keeps its matrix, and so all that the view has worked out from it. */
function matrixOf(bodyId: string, exact: readonly number[]): Matrix4 {
  const former = shown?.get(bodyId);
  return former?.every((value, index) => value === Math.fround(exact[index] ?? 0)) ? former : Float32Array.from(exact);
}

const transformsAt = rememberLast((values: DofValues, context: BodyTransformContext): BodyTransforms | null => {
  const answer = provideBodyTransforms({ kind: "pose", values }, context);
  const placed = "transforms" in answer ? [...answer.transforms] : [];
  shown = placed.length > 0 ? new Map(placed.map(([id, matrix]) => [id, matrixOf(id, matrix)])) : null;
  return shown;
});

const transforms = (): BodyTransforms | null =>
  isPosed() ? transformsAt(getPose().values, currentTransformContext()) : null;

/** Hands the live pose to the 3D view. */
export const shownPose: SceneTransformSource = {
  id: "pose",
  order: 100,
  transforms,
  subscribe(onChange) {
    let told = transforms();
    const look = (): void => {
      const former = told;
      told = transforms();
      if (told !== former) onChange();
    };
    const stops = [poseStore.subscribe(look), documentStore.subscribe(look), itemsStore.subscribe(look)];
    return () => {
      for (const stop of stops) stop();
    };
  },
};
