/*
 * Checks where a reference image comes to lie, which points count as inside it, and how it is
 * scaled by two points. The placing cases go through `placedImageFrame` into `imageCorners`; two
 * opposite corners are enough to show a turn or a mirroring.
 */
import { expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";
import type { ReferenceImageFeature } from "#foundation/model/feature-kinds/canvas/reference-image.ts";
import type { PlaneRef } from "#foundation/model/references/plane-refs.ts";
import { near } from "#test/support/values/near.ts";

import { calibrateImage, imageCorners, isInsideImage, placedImageFrame } from "./image-placement.ts";

/**
 * 200 by 100 pixels at a width of 40 make a height of 20, so the corners lie 20 and 10 from the
 * centre.
 */
const image = (plane: PlaneRef, rotation = 0): ReferenceImageFeature => ({
  id: "image",
  name: "Image 1",
  kind: "referenceImage",
  suppressed: false,
  imageId: "photo",
  fileName: "photo.jpg",
  pixelWidth: 200,
  pixelHeight: 100,
  plane,
  center: [10, 0],
  width: 40,
  rotation,
  opacity: 1,
});
const onFace = (normal: Vec3): PlaneRef => ({
  kind: "face",
  face: {
    bodyId: "b",
    key: "f",
    signature: { surface: "plane", normal, centroid: [0, 0, 0], area: 1, adjacentFaces: 4 },
  },
});

// For the turned case, the corner [-20, -10] becomes [10, -20] after 90°, and the centre [10, 0]
// moves it to [20, -20].
it.each<[name: string, step: ReferenceImageFeature, bottomLeft: Vec3, topRight: Vec3]>([
  ["lies on a world plane", image({ kind: "plane", plane: "XZ", offset: 5 }), [-10, 5, -10], [30, 5, 10]],
  ["is turned anticlockwise", image({ kind: "plane", plane: "XY", offset: 0 }, 90), [20, -20, 0], [0, 20, 0]],
  ["reads from behind on the back of a body", image(onFace([0, 1, 0])), [30, 0, -10], [-10, 0, 10]],
  ["reads from below on its foot", image(onFace([0, 0, -1])), [-10, 10, 0], [30, -10, 0]],
])("%s", (_name, step, bottomLeft, topRight) => {
  const frame = placedImageFrame(step, EMPTY_EVALUATION);
  const corners = frame ? imageCorners(step, frame) : [];
  expect([corners[0], corners[2]]).toEqual([near(bottomLeft), near(topRight)]);
});

it("goes where a later step turns it, and keeps its own coordinates", () => {
  const step = image({ kind: "plane", plane: "XY", offset: 0 }, 90);
  // Turns y into z and lifts by 7, so the top right corner goes from [0, 20, 0] to [0, 0, 27].
  const upright = { m: [1, 0, 0, 0, 0, -1, 0, 1, 0], t: [0, 0, 7] } as const;
  const frame = placedImageFrame(step, { ...EMPTY_EVALUATION, placements: { image: upright } });
  expect(frame && imageCorners(step, frame)[2]).toEqual(near([0, 0, 27]));
  // Turned back by 90°, the first point lies 19 along the width, within 20; the second lies 19
  // along the height, beyond 10.
  expect([isInsideImage(step, [10, 19]), isInsideImage(step, [29, 0])]).toEqual([true, false]);
});

it("scales about the first of two points, unless they are one", () => {
  const step = { center: [5, 5], width: 40 } as const;
  // The factor is 25 / 10 = 2.5, for the centre's distance from the first point as well as for the
  // width.
  expect(calibrateImage(step, [0, 0], [10, 0], 25)).toEqual({ center: [12.5, 12.5], width: 100 });
  expect([calibrateImage(step, [3, 3], [3, 3], 25), calibrateImage(step, [0, 0], [1, 0], 0)]).toEqual([null, null]);
});
