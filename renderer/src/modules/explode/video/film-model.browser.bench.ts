import { expect, test } from "vitest";

import { EMPTY_ASSEMBLY } from "#foundation/model/assembly/assembly-document.ts";
import { bodyTransformContext } from "#foundation/model/body-transforms/transform-context.ts";
import { DEFAULT_CAMERA } from "#foundation/viewing/camera/camera-pose.ts";
import { inTurns } from "#test/support/bench/in-turns.ts";
import { report } from "#test/support/bench/report.ts";
import { cylinderBody } from "#test/support/view/display-bodies.ts";
import { testColours } from "#test/support/view/scene-colours.ts";
import { ViewCanvas } from "#test/support/view/view-canvas.ts";
import { captureViewImage, type CaptureSource } from "#view/capture/capture.ts";
import { registerViewCapture, renderViewPixels } from "#view/capture/view-capture.ts";
import { PLAIN_SCENE } from "#view/scene/scene-inputs.ts";

import { encodeVideo, type VideoPicture } from "./encode-video.ts";
import { prepareVideoRender } from "./prepare-video.ts";

const SIZE = { width: 1920, height: 1080, fps: 30 } as const;
/** Without a graphics card each takes seconds. */
const FRAMES = 3;

const part = { radius: 10, height: 20, sides: 250, rows: 100 };
const bodies = Array.from({ length: 10 }, (_, index) => cylinderBody(`body-${index}`, [25 * index, 0, 0], part));
const context = bodyTransformContext(
  {
    assemblyDocument: {
      assembly: EMPTY_ASSEMBLY,
      explodeViews: [{ id: "apart", name: "Apart", auto: { amount: 1 }, steps: [] }],
      motionStudies: [],
    },
    features: [],
    parameters: [],
    evaluation: { sketches: [], datums: [] },
  },
  bodies,
  { folders: [], parent: {}, names: {} },
);

test("films a model of 500,000 triangles about as fast as it takes pictures of it", async () => {
  expect(bodies.reduce((sum, { mesh }) => sum + mesh.indices.length / 3, 0)).toBeGreaterThan(5e5);
  const view = new ViewCanvas();
  const sceneInputs: CaptureSource["sceneInputs"] = ({ width, height, dpr }) => ({
    ...PLAIN_SCENE,
    pose: { ...DEFAULT_CAMERA, distance: 400 },
    aspect: width / height,
    viewportHeightPx: height,
    dpr,
    colors: testColours,
    bodies,
  });
  registerViewCapture({
    capture: (options) => captureViewImage({ renderer: view.renderer, height: 720, sceneInputs }, options),
    size: () => ({ ...SIZE, dpr: 1 }),
  });

  const film = async (): Promise<void> => {
    const content = { kind: "explode", view: "apart" } as const;
    const { plan, frame } = prepareVideoRender({ ...SIZE, content, seconds: FRAMES / SIZE.fps }, context, true);
    expect(plan.frameCount).toBe(FRAMES);
    await encodeVideo(FRAMES, async (index) => ({ data: await frame(index), ...SIZE }), { ...SIZE, format: "mp4" });
  };
  const takePictures = async (): Promise<void> => {
    const pictures: VideoPicture[] = [];
    for (let index = 0; index < FRAMES; index += 1) {
      // oxlint-disable-next-line no-await-in-loop -- as the video is drawn
      const { rgba } = await renderViewPixels({ ...SIZE, grid: false, edges: true, transparent: false });
      pictures.push({ data: rgba, ...SIZE });
    }
    await encodeVideo(FRAMES, async (index) => pictures[index] ?? { data: new Uint8ClampedArray(), ...SIZE }, {
      ...SIZE,
      format: "mp4",
    });
  };
  await film();
  const { ours, reference } = await inTurns(film, takePictures);
  registerViewCapture(null);
  view.close();
  report({
    what: `a video of ${FRAMES} frames of 1080p`,
    ours,
    reference,
    referenceIs: "as many still pictures, encoded",
    limit: 1.3,
  });
});
