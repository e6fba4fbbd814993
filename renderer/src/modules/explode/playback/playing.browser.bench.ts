import { expect, it } from "vitest";

import { poseTransformSource } from "#foundation/model/assembly/pose-source.ts";
import { registerBodyTransformSource } from "#foundation/model/body-transforms/body-transforms.ts";
import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";
import { explodeSceneFor } from "#foundation/model/explode/scene/explode-scene.ts";
import { DEFAULT_CAMERA } from "#foundation/viewing/camera/camera-pose.ts";
import { frameInputs } from "#interface/viewport/frame-inputs.ts";
import { ViewPicture } from "#interface/viewport/view-picture.ts";
import { currentTransformContext } from "#store/assembly/current-scene.ts";
import { setPose } from "#store/assembly/live-pose.ts";
import { documentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";
import { compare } from "#test/support/bench/measure.ts";
import { report } from "#test/support/bench/report.ts";
import { jointOf } from "#test/support/values/assemblies.ts";
import { boxModel } from "#test/support/values/explode-model.ts";
import { explodeStepOf } from "#test/support/values/explode-steps.ts";
import { cylinderBody } from "#test/support/view/cylinder-body.ts";
import { testColours } from "#test/support/view/scene-colours.ts";
import { registerSceneTransformSource } from "#view/extensions/body-transforms.ts";
import { registerViewportOverlay } from "#view/extensions/viewport-overlays.ts";
import { documentSceneReader } from "#view/scene/document-scene.ts";
import { environmentStore } from "#view/scene/surroundings/environment-store.ts";

import { livePoseTransforms } from "../evaluation/pose-transforms.ts";
import { trailsOverlay } from "../trails/trails-overlay.ts";

import { selectExplodeView, setExplodePosition } from "./playback-store.ts";
import { shownExplosion } from "./shown-explosion-source.ts";

const PARTS = 200;

/** Rods in rows, each lifted by a step of its own, and one of them posed. */
function showModel(): void {
  registerBodyTransformSource(poseTransformSource);
  registerSceneTransformSource(shownExplosion);
  registerViewportOverlay(trailsOverlay);
  const ids = Array.from({ length: PARTS }, (_, n) => `p${n}`);
  const size = { radius: 4, height: 10, sides: 48, rows: 1 };
  const bodies = ids.map((id, n) => cylinderBody(id, [10 * (n % 20), 10 * Math.floor(n / 20), 0], size));
  const { assemblyDocument, items } = boxModel(Object.fromEntries(bodies.map(({ id, min, max }) => [id, [min, max]])), {
    assembly: { joints: [jointOf("turn", "p0", "p1")] },
    explodeViews: [{ id: "all", name: "All", steps: ids.map((id) => explodeStepOf(id, { id })) }],
  });
  documentStore.setState({ assemblyDocument, evaluation: { ...EMPTY_EVALUATION, bodies } });
  itemsStore.getState().setItemsMeta(items);
  setPose({ turn: 30 }, "user");
}

const shownScene = () => explodeSceneFor(currentTransformContext(), livePoseTransforms(currentTransformContext()));

it("plays a view of 200 posed parts and 200 steps about as fast as the model is orbited", () => {
  showModel();
  // Small: without a graphics card the pixels would take longer than all else.
  const host = document.body.appendChild(document.createElement("div"));
  host.style.cssText = "width: 960px; height: 540px";
  const canvas = host.appendChild(document.createElement("canvas"));
  const picture = new ViewPicture(host, canvas, () => {});
  picture.fitHost();
  const { renderer } = picture;
  const gl = canvas.getContext("webgl2");
  if (!renderer || !gl) throw new Error("The browser can't draw");

  const readScene = documentSceneReader();
  const pixel = new Uint8Array(4);
  let [yaw, position] = [0, 100];
  function draw(): void {
    const state = documentStore.getState();
    const view = {
      pose: { ...DEFAULT_CAMERA, target: [100, 50, 0], distance: 400, yaw },
      aspect: picture.aspect,
      viewportHeightPx: picture.size.height,
      dpr: picture.dpr,
      colors: testColours,
      visualization: environmentStore.getState(),
      renderQuality: "high",
      gridStep: 10,
      byTouch: false,
      tablet: false,
    } as const;
    picture.draw(frameInputs(readScene(state, { hoveredHandle: null, hidesGizmo: false }), state.viewState, view));
    // Waits until the picture is there.
    gl?.readPixels(0, 0, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, pixel);
  }
  selectExplodeView("all", position);
  draw();
  const scene = shownScene();
  const play = (): void => {
    position += 0.016;
    setExplodePosition(position);
    draw();
    expect(renderer.renderStats().uploadsLastFrame).toBe(0);
  };
  const orbit = (): void => {
    yaw += 0.01;
    draw();
  };
  const [playing, orbiting] = compare(play, orbit, 15);
  expect(shownScene()).toBe(scene);
  report({
    what: "playing a view of 200 parts and steps, a frame",
    ours: playing.median,
    reference: orbiting.median,
    referenceIs: "orbiting the same model",
    limit: 1.3,
  });
});
