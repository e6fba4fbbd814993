import { expect, it } from "vitest";

import { poseTransformSource } from "#foundation/model/assembly/pose-source.ts";
import { registerBodyTransformSource } from "#foundation/model/body-transforms/body-transforms.ts";
import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";
import { explodeSceneFor } from "#foundation/model/explode/scene/explode-scene.ts";
import { currentTransformContext } from "#store/assembly/current-scene.ts";
import { setPose } from "#store/assembly/live-pose.ts";
import { documentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";
import { measure } from "#test/support/bench/measure.ts";
import { reportAgainstYardstick } from "#test/support/bench/yardstick.ts";
import { jointOf } from "#test/support/values/assemblies.ts";
import { boxModel } from "#test/support/values/explode-model.ts";
import { explodeStepOf } from "#test/support/values/explode-steps.ts";

import { livePoseTransforms } from "../evaluation/pose-transforms.ts";

import { selectExplodeView, setExplodePosition } from "./playback-store.ts";
import { shownExplosion } from "./shown-explosion-source.ts";

const shownScene = () => explodeSceneFor(currentTransformContext(), livePoseTransforms(currentTransformContext()));

it("places 200 posed parts for a frame of a view with 200 steps, without a new scene", () => {
  registerBodyTransformSource(poseTransformSource);
  const ids = Array.from({ length: 200 }, (_, n) => `p${n}`);
  const boxes = ids.map(
    (id, n) =>
      [
        id,
        [
          [10 * n, 0, 0],
          [10 * n + 8, 8, 10],
        ],
      ] as const,
  );
  const steps = ids.map((id) => explodeStepOf(id, { id }));
  const model = boxModel(Object.fromEntries(boxes), {
    assembly: { joints: [jointOf("turn", "p0", "p1")] },
    explodeViews: [{ id: "all", name: "All", steps }],
  });
  documentStore.setState({
    assemblyDocument: model.assemblyDocument,
    evaluation: { ...EMPTY_EVALUATION, bodies: model.bodies },
  });
  itemsStore.getState().setItemsMeta(model.items);
  setPose({ turn: 30 }, "user");
  selectExplodeView("all", 100);
  const before = shownScene();
  let [position, moved] = [100, 0];
  const { median } = measure(() => {
    position += 0.016;
    setExplodePosition(position);
    moved = shownExplosion.transforms()?.size ?? 0;
  }, 201);
  expect([moved, shownScene() === before]).toEqual([104, true]);
  reportAgainstYardstick("a frame of an exploded view of 200 parts", median, 1);
});
