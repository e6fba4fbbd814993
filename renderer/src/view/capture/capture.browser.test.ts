/*
 * Renders a cylinder to a PNG through the registered capture, then decodes the image and checks
 * its pixels. The capture has to be registered before `renderViewPng` is called, and the cleanup
 * removes it before closing the view that it draws with.
 */
import { afterAll, expect, test } from "vitest";

import { DEFAULT_CAMERA } from "#foundation/viewing/camera/camera-pose.ts";
import { cylinderBody } from "#test/support/view/cylinder-body.ts";
import { testColours } from "#test/support/view/scene-colours.ts";
import { ViewCanvas } from "#test/support/view/view-canvas.ts";
import { PLAIN_SCENE } from "#view/scene/scene-inputs.ts";

import { captureViewImage } from "./capture.ts";
import { registerViewCapture, renderViewPng } from "./view-capture.ts";

const view = new ViewCanvas();
afterAll(() => {
  registerViewCapture(null);
  view.close();
});

async function readPng(png: Blob): Promise<ImageData> {
  const picture = await createImageBitmap(png);
  const context = new OffscreenCanvas(picture.width, picture.height).getContext("2d");
  context?.drawImage(picture, 0, 0);
  return context?.getImageData(0, 0, picture.width, picture.height) ?? new ImageData(1, 1);
}

test("saves a part without its background, and without a dark outline", async () => {
  registerViewCapture({
    capture: (options) =>
      captureViewImage(
        {
          renderer: view.renderer,
          width: 100,
          height: 100,
          sceneInputs: ({ width, height, dpr }) => ({
            ...PLAIN_SCENE,
            pose: { ...DEFAULT_CAMERA, distance: 30 },
            aspect: width / height,
            viewportHeightPx: height,
            dpr,
            colors: testColours,
            bodies: [cylinderBody("part")],
          }),
        },
        options,
      ),
    size: () => ({ width: 100, height: 100, dpr: 1 }),
  });
  // The size differs from the view's 100 by 100, so the check below proves that the image follows
  // the options.
  const options = { width: 120, height: 80, grid: false, edges: false, transparent: true };
  const { png, ...rest } = await renderViewPng(options);
  expect(rest).toEqual(options);
  const { data, width, height } = await readPng(png);
  expect([width, height]).toEqual([120, 80]);
  expect([...data.subarray(0, 4)]).toEqual([0, 0, 0, 0]);

  const greens = { inside: [] as number[], rim: [] as number[] };
  // Each pixel takes four bytes, red, green, blue and alpha. Opaque ones count as inside and those
  // with alpha 41 to 254 as rim; fainter ones are skipped.
  for (let at = 0; at < data.length; at += 4) {
    const green = data[at + 1] ?? 0;
    const alpha = data[at + 3] ?? 0;
    if (alpha === 255) greens.inside.push(green);
    else if (alpha > 40) greens.rim.push(green);
  }
  expect(greens.inside.length).toBeGreaterThan(500);
  // Without this an empty rim would pass the last check, as `Math.min()` of nothing is Infinity.
  expect(greens.rim.length).toBeGreaterThan(20);
  // A rim blended with a dark background would be darker than the part; 12 levels are tolerated.
  expect(Math.min(...greens.rim)).toBeGreaterThan(Math.min(...greens.inside) - 12);
});
