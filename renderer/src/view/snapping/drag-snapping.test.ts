/*
 * Checks that a snapped drag ends on the exact value of its target: one run snaps to the face of a
 * body, the other to a value handed in with the axis and no bodies.
 */
import { expect, it } from "vitest";

import { orthographicMatrix } from "#foundation/basics/math/matrix4.ts";
import { boxBody } from "#test/support/view/box-body.ts";
import type { DragPointer } from "#view/handles/drag-session.ts";

import { AxisSnapper } from "./axis-snapper.ts";
import { snapDragValue } from "./drag-snapping.ts";
import { buildSnapIndex } from "./snap-index.ts";

const pointer: DragPointer = {
  place: [200, 200],
  type: "mouse",
  free: false,
  view: { matrix: orthographicMatrix(100, 100, -100, 100), left: 0, top: 0, width: 400, height: 400 },
  ray: null,
  // snapDragValue calls neither of these two; they complete the type.
  pickAt: () => null,
  rayAt: () => null,
};

it("brings a face to the very plane of a face of a sixteenth of an inch", () => {
  const bodies = [boxBody("strip", [-20, 5, 0], [1.5875, 9, 5])];
  const snapper = new AxisSnapper(buildSnapIndex(bodies, { zero: [0, 0, 0], dir: [1, 0, 0], start: false }));
  // 1.5875 has four decimals, so the 0.001 step that mesh points get would change it; a face is
  // rounded to 1e-9 instead.
  expect(snapDragValue(snapper, 1.9, pointer)).toEqual({ value: 1.5875, snapped: true });
});

it("takes a value that the tool proposes as exactly as it is", () => {
  const half = { value: 1.5875, label: "Half the face", anchor: [0, 0, 0] } as const;
  const axis = { zero: [0, 0, 0], dir: [1, 0, 0], bodies: false, start: false, values: [half] } as const;
  expect(snapDragValue(new AxisSnapper(buildSnapIndex([], axis)), 1.9, pointer)).toEqual({
    value: 1.5875,
    snapped: true,
  });
});
