/*
 * Runs captureViewImage against a fake renderer that returns uniform pixels and records each frame
 * it is given, so the expectations read those frames, the size asked of sceneInputs or the
 * arguments of the depth image. Each test opens its own source, a view of 2 × 1 logical pixels,
 * and mostly asks it for an image of 4 × 2. The last test goes through the capture that is
 * registered in a module variable, state that outlives a test.
 */
import { afterEach, expect, test, vi } from "vitest";

import { transformPoint4 } from "#foundation/basics/math/matrix4.ts";
import { cameraEye, DEFAULT_CAMERA, viewDirection } from "#foundation/viewing/camera/camera-pose.ts";
import { cylinderBody } from "#test/support/view/cylinder-body.ts";
import { testColours } from "#test/support/view/scene-colours.ts";
import type { RenderFrame } from "#view/render/frame.ts";
import { PLAIN_SCENE, type SceneInputs } from "#view/scene/scene-inputs.ts";
import { DEFAULT_ENVIRONMENT } from "#view/scene/surroundings/environment.ts";

import { captureViewImage, type CaptureOptions, type CaptureSource } from "./capture.ts";
import { liveViewportSize, registerViewCapture, renderViewPixels } from "./view-capture.ts";

const size = { width: 4, height: 2 };
const options: CaptureOptions = { ...size, grid: true, transparent: false };

/**
 * The hover and the axis handle are here to be left out: an image must show neither, whatever the
 * view shows.
 */
const viewInputs: SceneInputs = {
  ...PLAIN_SCENE,
  pose: { ...DEFAULT_CAMERA, distance: 100 },
  aspect: 2,
  viewportHeightPx: 2,
  colors: testColours,
  bodies: [cylinderBody("drawn")],
  hover: { kind: "body", bodyId: "drawn" },
  axisHandles: [{ handle: "a", base: [0, 0, 0], dir: [0, 0, 1], length: 10, hovered: false }],
};

/** Draws nothing but half transparent grey, and keeps what it was to draw. */
function openSource(pixel: readonly number[] = [50, 50, 50, 128]) {
  // Makes a new array for each call, because straightenAlpha changes the pixels in place.
  const image = (): Uint8ClampedArray<ArrayBuffer> =>
    new Uint8ClampedArray(Array.from({ length: 8 }, () => pixel).flat());
  const frames: RenderFrame[] = [];
  const depthImage = vi.fn<CaptureSource["renderer"]["renderDepthImage"]>(() => new Float32Array(8).fill(100));
  const sceneInputs = vi.fn<CaptureSource["sceneInputs"]>(({ dpr }) => ({ ...viewInputs, dpr }));
  const source: CaptureSource = {
    renderer: {
      maxImageSize: () => 8192,
      // Both ways of drawing record their frame: captureViewImage takes this one when there is
      // depth of field, and the asynchronous one otherwise.
      renderImage: (frame) => {
        frames.push(frame);
        return image();
      },
      renderImageAsync: async (frame) => {
        frames.push(frame);
        return image();
      },
      renderDepthImage: depthImage,
    },
    width: 2,
    height: 1,
    sceneInputs,
  };
  return { source, frames, depthImage, sceneInputs };
}

test("draws lines as wide as on a view of the reference height", async () => {
  const { source, sceneInputs, frames } = openSource();
  await captureViewImage(source, options);
  // The image is 2 high and the view 1, so a logical pixel takes 2 / 1 = 2 device pixels. A
  // reference height of 2 below makes that 2 / 2 = 1.
  expect(sceneInputs).toHaveBeenLastCalledWith({ ...size, dpr: 2 });
  await captureViewImage(source, { ...options, referenceHeight: 2 });
  expect(sceneInputs).toHaveBeenLastCalledWith({ ...size, dpr: 1 });
  expect(frames.map(({ pxScale }) => pxScale)).toEqual([2, 1]);
});

test.each([45, 0])(
  "an image that is narrower than the view loses nothing at its sides: field of view %i°",
  async (fov) => {
    const { source, frames, sceneInputs } = openSource();
    sceneInputs.mockImplementation(({ width, height, dpr }) => {
      return { ...viewInputs, pose: { ...viewInputs.pose, fov }, aspect: width / height, dpr };
    });
    await captureViewImage(source, options);
    // At 4 × 8 the growth is (2 × 8) / (1 × 4) = 4. The half height of the view grows fourfold
    // while the aspect falls from 2 to 0.5, so the half width stays. The scale stays too: 8 / (4 ×
    // 1) = 2.
    await captureViewImage(source, { ...options, height: 8 });
    const places = frames.map(({ viewProj }) => transformPoint4(viewProj, [30, 40, 0]));
    // Dividing by w gives the horizontal place on the image, which has to be the same in both.
    const [usual = 0, tall] = places.map(({ x, w }) => x / w);
    // Keeps the comparison below from passing merely because both places are 0.
    expect(usual).toBeGreaterThan(0.1);
    expect(tall).toBeCloseTo(usual, 5);
    expect(frames.map(({ pxScale }) => pxScale)).toEqual([2, 2]);
  },
);

test("shows the model, without what only serves to work with it", async () => {
  const { source, frames } = openSource();
  const drawn = async (scene: Partial<SceneInputs>, more: Partial<CaptureOptions> = {}): Promise<RenderFrame> => {
    await captureViewImage(source, { ...options, ...more, scene });
    const frame = frames.at(-1);
    if (!frame) throw new Error("Nothing was drawn");
    return frame;
  };
  const bare = await drawn({}, { grid: false, edges: false });
  expect(bare.underlay).toEqual([]);
  expect(bare.flat).toEqual([]);
  expect(bare.lit).toHaveLength(1);
  // The scene can't bring back what the options leave out.
  expect((await drawn({ gridVisible: true, axesVisible: true }, { grid: false })).underlay).toEqual([]);
  const rendered = { displayMode: "visualized", visualization: DEFAULT_ENVIRONMENT } as const;
  // With the grid off, the ground is what remains in the underlay: a transparent image differs in
  // its inputs only by turning the ground off, and then the underlay is empty.
  expect((await drawn(rendered, { grid: false })).underlay).toHaveLength(1);
  expect((await drawn(rendered, { grid: false, transparent: true })).underlay).toEqual([]);
  expect((await drawn({ bodies: [] })).lit).toEqual([]);
  expect((await drawn({})).underlay?.length).toBeGreaterThan(3);
  expect((await drawn({})).flat.length).toBeGreaterThan(0);
});

test("gives the pixels of a transparent image their full colours", async () => {
  const { source } = openSource();
  const { rgba, ...rest } = await captureViewImage(source, { ...options, transparent: true });
  // 50 × 255 / 128 is 99.6, which the clamped array rounds to 100; alpha itself stays. An image
  // that isn't transparent keeps its 50.
  expect([...rgba.subarray(0, 4)]).toEqual([100, 100, 100, 128]);
  expect(rest).toEqual(size);
  expect([...(await captureViewImage(source, options)).rgba.subarray(0, 4)]).toEqual([50, 50, 50, 128]);
});

test.each([
  ["the point that the camera looks at", null, 100, 45],
  ["a point that is further away", viewDirection(viewInputs.pose).map((part) => -900 * part), 1000, 45],
  ["what a parallel view looks at", null, 100, 0],
])("focuses on %s", async (_name, point, focusDistance, fov) => {
  // Every pixel is the same and opaque, so the blur can't change the colours. With the focus at
  // 1000 and all depths at 100, the radius does reach its limit, 0.5 × 2 = 1 pixel.
  const { source, depthImage } = openSource([10, 20, 30, 255]);
  const [x = 0, y = 0, z = 0] = point ?? [];
  const dof = { focusPoint: point && ([x, y, z] as const), fStop: 4, maxBlur: 0.5 };
  const { rgba } = await captureViewImage(source, { ...options, scene: { pose: { ...viewInputs.pose, fov } }, dof });
  expect([...rgba.subarray(0, 4)]).toEqual([10, 20, 30, 255]);
  const [frame, , , forward, range] = depthImage.mock.lastCall ?? [];
  const eye = cameraEye(viewInputs.pose);
  // The eye must come from the pose, also in the parallel case, where the frame's own camera
  // position is replaced before the depth image is drawn.
  expect(frame?.cameraPosition).toEqual(eye);
  expect(forward).toEqual(eye.map((part) => expect.closeTo(-part / 100, 9)));
  // The range reaches at least four times the focus distance, so 400 or 4000 here, and further
  // when the frame's far plane does.
  expect(range).toBeCloseTo(Math.max(frame?.depth?.far ?? 0, 4 * focusDistance), 6);
});

test("says why there is no image", async () => {
  const { source } = openSource();
  // The size is compared with the limit before the view is asked for anything, and one side that
  // is too long is enough.
  await expect(captureViewImage(source, { ...options, width: 9000 })).rejects.toThrow(
    "This graphics driver renders images up to 8192 × 8192 pixels.",
  );
  await expect(captureViewImage({ ...source, sceneInputs: () => null }, options)).rejects.toThrow(
    "The 3D view is not ready.",
  );
});

// The registered capture is shared by the whole module, so it is taken away again lest it reach
// another test.
afterEach(() => registerViewCapture(null));

test("reaches the view on the page only while there is one", async () => {
  const { source } = openSource();
  await expect(renderViewPixels(options)).rejects.toThrow("The 3D view is not available.");
  expect(liveViewportSize()).toBeNull();
  registerViewCapture({
    capture: (asked) => captureViewImage(source, asked),
    size: () => ({ width: 800, height: 600, dpr: 2 }),
  });
  expect(await renderViewPixels(options)).toMatchObject(size);
  expect(liveViewportSize()).toEqual({ width: 800, height: 600, dpr: 2 });
});
