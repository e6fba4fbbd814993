import { expect, it } from "vitest";

import { orthographicMatrix } from "#foundation/basics/math/matrix4.ts";
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { boxBody } from "#test/support/view/box-body.ts";

import { AxisSnapper, type SnapQuery } from "./axis-snapper.ts";
import { buildSnapIndex, type DragAxis } from "./snap-index.ts";
import type { SnapKind } from "./snap-target.ts";

/** Straight from above, 2 pixels for a millimetre, with the origin at (200, 200). */
const VIEW = { matrix: orthographicMatrix(100, 100, -100, 100), left: 0, top: 0, width: 400, height: 400 };
const ON_THE_LINE: Vec2 = [200, 200];

const query = (fields: Partial<SnapQuery> = {}): SnapQuery => ({
  place: ON_THE_LINE,
  radiusPx: 8,
  free: false,
  view: VIEW,
  ray: null,
  gridStep: null,
  ...fields,
});

const ALONG_X: DragAxis = { zero: [0, 0, 0], dir: [1, 0, 0], start: false };

/** With targets of these kinds at these values. */
const snapperAt = (...targets: readonly (readonly [SnapKind, number])[]): AxisSnapper =>
  new AxisSnapper({
    axis: ALONG_X,
    targets: targets.map(([kind, value]) => ({ kind, value, label: kind })),
    movers: [0],
    offered: [],
  });

it("takes the more important of two targets that are about equally near, and else the nearer one", () => {
  const two = [
    ["face", 8.75],
    ["vertex", 10.5],
  ] as const;
  expect(snapperAt(...two).snap(10, query()).target?.kind).toBe("face");
  expect(snapperAt(...two, ["midpoint", 10.05]).snap(10, query()).target?.kind).toBe("midpoint");
});

it("holds its target a little longer than it takes to catch one", () => {
  const snapper = snapperAt(["midpoint", 10]);
  expect(snapper.snap(15, query()).target).toBeNull();
  expect(snapper.snap(14, query()).value).toBe(10);
  expect(snapper.snap(15, query()).value).toBe(10);
  expect(snapper.snap(16.05, query()).value).toBe(16.05);
  snapper.snap(14, query());
  expect(snapper.snap(14, query({ free: true }))).toEqual({ value: 14, target: null });
  expect(snapper.snap(15, query()).value).toBe(15);
});

it.each<[string, DragAxis, value: number, snapped: number]>([
  ["near a line", ALONG_X, 11.2, 10],
  ["between the lines", ALONG_X, 12.6, 12.6],
  ["from a place beside the lines", { ...ALONG_X, zero: [1, 0, 0] }, 8.5, 9],
  ["along a slope", { ...ALONG_X, dir: [Math.SQRT1_2, Math.SQRT1_2, 0] }, 10, 10],
  ["towards the eye", { ...ALONG_X, dir: [0, 0, 1] }, 10.01, 10.01],
])("snaps to the grid %s", (_case, axis, value, snapped) => {
  const snapper = new AxisSnapper(buildSnapIndex([], axis));
  const result = snapper.snap(value, query({ gridStep: 5 }));
  expect(result.value).toBeCloseTo(snapped, 9);
  expect(result.target?.kind).toBe(value === snapped ? undefined : "grid");
});

it("lines up with what the pointer has left the drag's line for", () => {
  const moving = boxBody("moving", [0, 0, 0], [10, 10, 10]);
  const other = boxBody("other", [30, 50, 0], [47, 70, 10]);
  const index = buildSnapIndex([moving, other], { ...ALONG_X, movingBodyIds: ["moving"] });
  const snapper = new AxisSnapper(index);
  const near = (place: Vec2) => snapper.snap(5, query({ place })).target;
  expect(near([262, 99])).toMatchObject({ kind: "vertex", value: 20, anchor: [30, 50, 0] });
  expect(near([295, 70])).toMatchObject({ kind: "edge", value: 37 });
  expect(near([350, 350])).toBeNull();
  const ray = { origin: [38, 60, 100], direction: [0, 0, -1] } as const;
  // The faces across the axis are seen from the side only.
  expect(snapper.snap(5, query({ place: [276, 80], ray })).target).toBeNull();
  const fromSide = { origin: [100, 60, 5], direction: [-1, 0, 0] } as const;
  expect(snapper.snap(5, query({ place: [276, 80], ray: fromSide })).target).toMatchObject({
    kind: "face",
    ref: { bodyId: "other", faceKey: "+x" },
  });
});
