/*
 * Measures the video export in a real browser, once for speed and once for memory. Both tests
 * build the same kind of scene of ten rods and run the real planning, drawing and encoding. The
 * first compares the time with that of taking still pictures and encoding them, the second
 * compares the memory taken by a short and a long film. The scene registers itself as the view
 * that captures go to, so it has to be set up before anything is drawn.
 */
import { expect, onTestFinished, test } from "vitest";
import { cdp } from "vitest/browser";

import { EMPTY_ASSEMBLY } from "#foundation/model/assembly/assembly-document.ts";
import type { BodyTransformContext } from "#foundation/model/body-transforms/body-transforms.ts";
import { bodyTransformContext } from "#foundation/model/body-transforms/transform-context.ts";
import { DEFAULT_CAMERA } from "#foundation/viewing/camera/camera-pose.ts";
import { inTurns } from "#test/support/bench/in-turns.ts";
import { report } from "#test/support/bench/report.ts";
import { cylinderBody } from "#test/support/view/cylinder-body.ts";
import { testColours } from "#test/support/view/scene-colours.ts";
import { ViewCanvas } from "#test/support/view/view-canvas.ts";
import { captureViewImage, type CaptureSource } from "#view/capture/capture.ts";
import { registerViewCapture, renderViewPixels } from "#view/capture/view-capture.ts";
import { PLAIN_SCENE } from "#view/scene/scene-inputs.ts";

import { encodeVideo, type VideoPicture } from "./encode-video.ts";
import { prepareVideoRender } from "./prepare-video.ts";

/**
 * The name has to match the id of the exploded view that the scene below puts into its document.
 */
const CONTENT = { kind: "explode", view: "apart" } as const;

/** Ten rods that spread, in a 3D view that takes pictures. */
function showRods(sides: number, rows: number, format: { readonly width: number; readonly height: number }) {
  const part = { radius: 10, height: 20, sides, rows };
  // Rods of radius 10 stand 25 apart along x, which leaves gaps of 5 before they spread.
  const bodies = Array.from({ length: 10 }, (_, index) => cylinderBody(`body-${index}`, [25 * index, 0, 0], part));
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
    capture: (options) => captureViewImage({ renderer: view.renderer, width: 1280, height: 720, sceneInputs }, options),
    size: () => ({ ...format, dpr: 1 }),
  });
  // The registration outlives a test unless it is taken back, and the next scene would otherwise
  // start with a view that is closed.
  onTestFinished(() => {
    registerViewCapture(null);
    view.close();
  });
  // The view has no steps, so its automatic spread is the one phase there is to film. With an
  // amount of 0 the planner would refuse it.
  const assemblyDocument = {
    assembly: EMPTY_ASSEMBLY,
    explodeViews: [{ id: "apart", name: "Apart", auto: { amount: 1 }, steps: [] }],
    motionStudies: [],
  };
  const context: BodyTransformContext = bodyTransformContext(
    { assemblyDocument, features: [], parameters: [], evaluation: { sketches: [], datums: [] } },
    bodies,
    { folders: [], parent: {}, names: {} },
  );
  return { bodies, context };
}

test("films a model of 500,000 triangles about as fast as it takes pictures of it", async () => {
  const size = { width: 1920, height: 1080, fps: 30 } as const;
  // Without a graphics card each takes seconds.
  const frames = 3;
  const { bodies, context } = showRods(250, 100, size);
  // Guards the measurement: a coarser mesh would make both sides fast and the comparison
  // worthless.
  expect(bodies.reduce((sum, { mesh }) => sum + mesh.indices.length / 3, 0)).toBeGreaterThan(5e5);

  const film = async (): Promise<void> => {
    const { plan, frame } = prepareVideoRender(
      { ...size, content: CONTENT, seconds: frames / size.fps },
      context,
      true,
    );
    // 3 / 30 seconds at 30 fps must be planned as 3 frames again, or the two sides would do
    // unequal work.
    expect(plan.frameCount).toBe(frames);
    await encodeVideo(frames, async (index) => ({ data: await frame(index), ...size }), { ...size, format: "mp4" });
  };
  const takePictures = async (): Promise<void> => {
    const pictures: VideoPicture[] = [];
    for (let index = 0; index < frames; index += 1) {
      // oxlint-disable-next-line no-await-in-loop -- as the video is drawn
      const { rgba } = await renderViewPixels({ ...size, grid: false, edges: true, transparent: false });
      pictures.push({ data: rgba, ...size });
    }
    // The loop has filled every index that is asked for; the empty picture is there for the type,
    // and the encoder would reject its missing pixels.
    await encodeVideo(frames, async (index) => pictures[index] ?? { data: new Uint8ClampedArray(), ...size }, {
      ...size,
      format: "mp4",
    });
  };
  // One run ahead of the measurement, so that the costs of a first run do not count against the
  // film.
  await film();
  const { ours, reference } = await inTurns(film, takePictures);
  report({
    what: `a video of ${frames} frames of 1080p`,
    ours,
    reference,
    referenceIs: "as many still pictures, encoded",
    limit: 1.3,
  });
});

const MB = 1e6;

/** Of the page, with all arrays, in megabytes. */
async function memoryInUse(): Promise<number> {
  // Contents of typed arrays lie outside the script heap, so pictures and chunks show up in the
  // second number. It counts as 0 where the browser does not report it.
  const { usedSize, backingStorageSize = 0 } = Object(await cdp().send("Runtime.getHeapUsage"));
  return (usedSize + backingStorageSize) / MB;
}

test("needs little more memory for a long video than for the file", async () => {
  const size = { width: 320, height: 180, fps: 30 } as const;
  const { context } = showRods(12, 1, size);
  async function film(frames: number) {
    const { frame } = prepareVideoRender({ ...size, content: CONTENT, seconds: frames / size.fps }, context, true);
    // Clears what the previous film left behind, which would otherwise raise the starting value
    // and hide growth.
    await cdp().send("HeapProfiler.collectGarbage");
    const before = await memoryInUse();
    let peak = before;
    async function noisy(index: number): Promise<VideoPicture> {
      const data = await frame(index);
      // Nothing else makes such large files in so short a time.
      for (let start = 0; start < data.length; start += 2 ** 16) {
        // One call may fill at most 65,536 bytes. A picture here has 320 × 180 × 4 = 230,400, so
        // it takes four calls, the last one for the shorter rest.
        crypto.getRandomValues(data.subarray(start, start + 2 ** 16));
      }
      // Taken at every twentieth frame, since asking the browser each time would slow the film
      // down.
      if (index % 20 === 0) peak = Math.max(peak, await memoryInUse());
      return { data, ...size };
    }
    const { length } = await encodeVideo(frames, noisy, { ...size, format: "mp4", bitrate: 10 * MB });
    return { file: length / MB, taken: Math.max(peak, await memoryInUse()) - before };
  }
  await film(10);
  const short = await film(80);
  const long = await film(800);
  // The difference leaves out what a film of any length needs, such as the encoder itself.
  const more = long.taken - short.taken;
  console.log(
    `ten times as long a video: ${more.toFixed(0)} MB more for a file of ${long.file.toFixed(0)} MB, limit 3 times`,
  );
  // Makes sure that the long file really is long, because the limit below is measured against its
  // size.
  expect(long.file).toBeGreaterThan(9 * short.file);
  // At the full bitrate 800 frames make about 33 MB, so the limit is near 100 MB. Keeping the 720
  // additional raw pictures would take about 166 MB and fail.
  expect(more).toBeLessThan(3 * long.file);
});
