/*
 * Draws a small picture of four colours through the real renderer and reads single pixels back to
 * check its orientation, blending, opacity and reuse of uploads. The view is shared by the tests,
 * and each must leave it without a graphics error.
 */
import { afterAll, afterEach, expect, test } from "vitest";

import { litRectangle, ViewCanvas } from "#test/support/view/view-canvas.ts";

import type { ImageBatch } from "./frame.ts";

const view = new ViewCanvas();
afterEach(() => view.expectNoError());
afterAll(() => view.close());

/** Four quarters: red, green, blue and a half transparent white, from the top left in reading order. */
function quarters(): OffscreenCanvas {
  const picture = new OffscreenCanvas(16, 16);
  const context = picture.getContext("2d");
  for (const [index, colour] of ["#f00", "#0f0", "#00f", "#ffffff80"].entries()) {
    if (context) context.fillStyle = colour;
    context?.fillRect(8 * (index % 2), 8 * Math.floor(index / 2), 8, 8);
  }
  return picture;
}

/**
 * Lower left, lower right, upper right, upper left: the 16 pixels of the picture are stretched
 * over 32 units, so each quarter is 16 wide and has its middle at ±8.
 */
const corners = new Float32Array([-16, -16, 0, 16, -16, 0, 16, 16, 0, -16, 16, 0]);

test.each<[name: string, source: () => Promise<TexImageSource>]>([
  ["a canvas", async () => quarters()],
  ["a bitmap", () => createImageBitmap(quarters())],
  ["a bitmap that keeps its colours", () => createImageBitmap(quarters(), { premultiplyAlpha: "none" })],
])("shows %s the right way up, and blends what is transparent in it", async (_name, source) => {
  const picture: ImageBatch = { kind: "image", source: await source(), opacity: 1, corners, depthTest: true };
  view.draw({ flat: [picture] });
  expect(view.renderer.renderStats().uploadsLastFrame).toBe(1);
  expect([view.colour(-8, 8), view.colour(8, 8), view.colour(-8, -8)]).toEqual([
    [255, 0, 0],
    [0, 255, 0],
    [0, 0, 255],
  ]);
  // White with alpha 0x80 over black gives about 128; the precision of −1 allows a difference of
  // less than 5.
  expect(view.colour(8, -8)[0]).toBeCloseTo(128, -1);
  view.draw({ flat: [{ ...picture, opacity: 0.5 }] });
  expect(view.colour(-8, 8)[0]).toBeCloseTo(128, -1);
  // The spread copy of the batch holds the same source object, so the second draw finds its
  // earlier upload.
  expect(view.renderer.renderStats().uploadsLastFrame).toBe(0);
});

test("lays a picture on a surface, which stays free beside it", () => {
  const surface = litRectangle({ min: [-30, -30], max: [30, 30] }, { color: [0, 0, 0] });
  // Twice as large as the picture, which sits in its lower left quarter.
  const positions = new Float32Array([-30, -30, 0, 30, -30, 0, 30, 30, 0]);
  // Here u is (x + 30) / 30 and v is −y / 30, with v = 0 at the top row.
  const mesh = { positions, uvs: new Float32Array([0, 1, 2, 1, 2, -1]) };
  view.draw({
    lit: [surface],
    flat: [{ kind: "image", source: quarters(), opacity: 1, corners, mesh, depthTest: true }],
  });
  // At u = 0.73 and v = 0.8 lies the half transparent white, whose blue over black is about 128.
  expect(view.colour(-8, -24)[2]).toBeGreaterThan(120);
  // At u = 1.8 and v = −0.4 the picture has ended; clamping to its edge would show green here.
  expect(view.colour(24, 12)).toEqual([0, 0, 0]);
});
