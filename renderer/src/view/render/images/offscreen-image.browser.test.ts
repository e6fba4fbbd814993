/*
 * Renders one frame into images apart from the canvas, at once and asynchronously, and checks
 * their pixels, failures and measured distances. The tests share one view and its graphics
 * context, so each has to take back its spies, fake timers and expected graphics errors before the
 * check that follows it.
 */
import { afterAll, afterEach, expect, test, vi } from "vitest";

import { BLACK, frameFromAbove, litRectangle, ViewCanvas } from "#test/support/view/view-canvas.ts";

import type { RenderFrame } from "../frame.ts";

const view = new ViewCanvas();
const { renderer } = view;
afterEach(() => view.expectNoError());
afterAll(() => view.close());

/**
 * As bytes these are 51, 102 and 153, the values expected wherever nothing is drawn.
 */
const background = [0.2, 0.4, 0.6] as const;
/**
 * Black with emission leaves light nothing to reflect, so the red comes out at exactly 255.
 */
const glowing = { color: BLACK, emissive: [1, 0, 0] } as const;
/** A red surface over the upper half, and a translucent one beside it. */
const frame: RenderFrame = frameFromAbove(64, {
  background,
  lit: [
    litRectangle({ min: [-32, 0], max: [0, 32] }, glowing),
    litRectangle({ min: [0, 0], max: [32, 32] }, { ...glowing, alpha: 0.5 }),
  ],
});

/** Pixels of an image of 40 × 20, from its top left corner. */
const pixelsOf = (image: Uint8ClampedArray, ...places: readonly (readonly [x: number, y: number])[]) =>
  places.map(([x, y]) => Array.from(image.subarray(4 * (40 * y + x), 4 * (40 * y + x) + 4)));

test("draws an image of any size, with its top row first and no holes where something is translucent", () => {
  const image = renderer.renderImage(frame, 40, 20, false);
  expect(image).toHaveLength(40 * 20 * 4);
  const [solid, translucent, empty] = pixelsOf(image, [10, 4], [30, 4], [10, 16]);
  expect(solid).toEqual([255, 0, 0, 255]);
  // Half of 255 plus half of the background's 51 makes 153.
  expect(translucent?.[0]).toBeCloseTo(153, -1);
  expect(translucent?.[3]).toBe(255);
  expect(empty).toEqual([51, 102, 153, 255]);
});

test("leaves out the background of a transparent image", () => {
  const [solid, translucent, empty] = pixelsOf(renderer.renderImage(frame, 40, 20, true), [10, 4], [30, 4], [10, 16]);
  expect(solid).toEqual([255, 0, 0, 255]);
  // There is no background to fill up the alpha, so the surface's own 0.5 remains, about 128 of
  // 255.
  expect(translucent?.[3]).toBeCloseTo(128, -1);
  expect(empty).toEqual([0, 0, 0, 0]);
});

test("draws the same image without holding up the program, and leaves the canvas alone", async () => {
  view.draw({ background });
  const image = renderer.renderImageAsync(frame, 40, 20, false);
  // This draw falls between the start of the image and its arrival, so it would show if the two
  // disturbed each other.
  view.draw({ background });
  expect(await image).toEqual(renderer.renderImage(frame, 40, 20, false));
  expect(view.colour(-10, 10)).toEqual([51, 102, 153]);
});

test("gives up on a driver that never finishes, and on a size that it can't hold", async () => {
  expect(() => renderer.renderImage(frame, 100_000, 8, false)).toThrow(
    "The graphics driver cannot render an image of this size.",
  );
  // Reading the error clears it; otherwise the refused size would fail expectNoError after the
  // test.
  view.gl.getError();
  // WebGL 2 promises at least 2048 for textures and renderbuffers, and the renderer caps the edge
  // at 8192.
  expect(renderer.maxImageSize()).toBeGreaterThanOrEqual(2048);
  expect(renderer.maxImageSize()).toBeLessThanOrEqual(8192);

  vi.useFakeTimers();
  // The fence never signals, so the wait runs through all its rounds.
  const status = vi.spyOn(view.gl, "clientWaitSync").mockReturnValue(view.gl.TIMEOUT_EXPIRED);
  const deleted = vi.spyOn(view.gl, "deleteSync");
  try {
    // The rejection is turned into text right away, so it isn't left unhandled while the timers
    // advance.
    const image = renderer.renderImageAsync(frame, 40, 20, false).then(() => "finished", String);
    // 30 waits of 4 ms and 1,972 of 16 ms add up to 31,672 ms, just under this.
    await vi.advanceTimersByTimeAsync(32_000);
    expect(await image).toContain("The graphics driver did not finish the image.");
    expect(deleted).toHaveBeenCalledWith(expect.any(WebGLSync));
  } finally {
    status.mockRestore();
    deleted.mockRestore();
    vi.useRealTimers();
  }
});

test("measures how far surfaces lie in front of the eye", () => {
  const surfaces = [
    litRectangle({ min: [-32, 0], max: [0, 32], z: 10 }, { alpha: 0.32, depthWrite: false }),
    litRectangle({ min: [0, 0], max: [32, 32], z: 30 }, { alpha: 0 }),
    litRectangle({ min: [0, -32], max: [32, 32], z: -30 }),
  ];
  const scale = 200;
  const distances = renderer.renderDepthImage(frameFromAbove(64, { lit: surfaces }), 40, 20, [0, 0, -1], scale);
  const at = (x: number, y: number): number => distances[40 * y + x] ?? Number.NaN;
  // The eye is at a height of 50, so the surface at 10 is 40 away and the one at −30 is 80 away.
  // The tolerance of 0.0002 is far finer than a single byte could tell, whose steps would be 200 /
  // 255, or 0.78.
  expect(Math.abs(at(10, 4) - 40)).toBeLessThan(scale * 1e-6);
  expect(Math.abs(at(30, 4) - 80)).toBeLessThan(scale * 1e-6);
  expect(at(10, 16)).toBe(Infinity);
});
