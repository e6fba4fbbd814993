/*
 * Checks the geometry of the section plane with numbers that can be worked out by hand: its
 * equation, the pane that shows it, the arrow and rings that move it, and how a saved plane is
 * read. The cases start from one cut across Z and spread changes over it, such as a flip or a free
 * plane. The tilt test feeds the result of one tilt into the next, so its steps depend on their
 * order.
 */
import { expect, it } from "vitest";

import { vecDot, vecLength, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { Bounds } from "#foundation/model/evaluation/visible-bounds.ts";
import { near } from "#test/support/values/near.ts";

import {
  readSectionPlane,
  sectionArrow,
  sectionOffsetRange,
  sectionPlaneCorners,
  sectionPlaneEquation,
  sectionTiltRings,
  tiltedSectionPlane,
  type Section,
  type SectionPlane,
} from "./section-plane.ts";

const acrossZ: Section = { axis: "Z", offset: 20, flipped: false, plane: null };
const box: Bounds = { min: [0, 0, 0], max: [10, 10, 10] };
/**
 * A unit normal, since 0.36 + 0.64 = 1. The origin lies 5 * 0.6 = 3 along it, so an offset of 20
 * puts the plane at 23.
 */
const slanted: SectionPlane = { normal: [0.6, 0, 0.8], origin: [5, 0, 0], label: "Face" };

const close = (values: readonly number[]): readonly unknown[] => near(values, 9);

it.each<[string, Section, normal: Vec3, offset: number]>([
  ["an axis", acrossZ, [0, 0, 1], 20],
  ["a flipped axis", { ...acrossZ, flipped: true }, [0, 0, -1], -20],
  ["a free plane", { ...acrossZ, plane: slanted }, [0.6, 0, 0.8], 23],
  ["a flipped free plane", { ...acrossZ, plane: slanted, flipped: true }, [-0.6, 0, -0.8], -23],
])("cuts across %s", (_name, section, normal, offset) => {
  // Here toEqual tells 0 from -0, so a flipped normal must not contain negative zeros.
  expect(sectionPlaneEquation(section)).toEqual({ normal, offset });
  // The pane lies in that plane, and reaches past the model.
  const corners = sectionPlaneCorners(section, box);
  expect(corners.map((corner) => vecDot(corner, normal))).toEqual(close([offset, offset, offset, offset]));
  // The box starts at y = 0, and a tenth of its size is less than the least margin of 5.
  expect(corners[0][1]).toBe(-5);
});

it("shows the pane of an axis well past a thin, tall model", () => {
  // The longest side sets the margin, though it runs across the pane: 0.1 * 200 = 20.
  expect(sectionPlaneCorners(acrossZ, { min: [0, 0, 0], max: [10, 10, 200] })[0]).toEqual([-20, -20, 20]);
});

it("lets the plane be dragged from one end of the model to the other", () => {
  const range = (height: number): unknown => sectionOffsetRange(acrossZ, { min: [0, 0, 7], max: [1, 1, 7 + height] });
  // The margin is a twentieth of the height, but at least 1: 7 - 5 and 107 + 5 for the tall model,
  // 7 - 1 and 7 + 1 for the flat one. Without a model the range is fixed.
  expect([range(100), range(0), sectionOffsetRange(acrossZ, null)]).toEqual([
    [2, 112],
    [6, 8],
    [-100, 100],
  ]);
  const arrow = sectionArrow({ ...acrossZ, flipped: true }, box);
  // Flipping turns the arrow but not the direction of dragging, so the offset keeps its sign. The
  // base is the model's centre moved along Z onto the plane.
  expect(arrow).toMatchObject({ base: [5, 5, 20], dir: [0, 0, -1], dragDir: [0, 0, 1], length: 12, value: 20 });
  expect(arrow.snap()).toEqual({ zero: [5, 5, 0], dir: [0, 0, 1], start: false, min: -1, max: 11 });
});

it("tilts the plane about the place where its rings stand", () => {
  const [first, second] = sectionTiltRings(acrossZ, box);
  expect([first.center, first.value, first.radius, second.radius]).toEqual([[5, 5, 20], 0, 10, 11.5]);

  // 390 degrees wrap to 30.
  const tilted = tiltedSectionPlane(acrossZ, box, 0, 390);
  expect(tilted).toMatchObject({ base: [0, 0, 1], tilt: [30, 0], origin: [5, 5, 20] });
  expect(vecDot(tilted.normal, [0, 0, 1])).toBeCloseTo(Math.cos(Math.PI / 6), 9);
  expect(vecDot(tilted.normal, first.axis)).toBeCloseTo(0, 9);

  // A second tilt keeps the first one, and the place even when the plane was moved along its normal meanwhile.
  const moved = { ...acrossZ, offset: 2, plane: { ...tilted, label: "Z plane (turned)" } };
  // The pivot is now the tilted origin moved by the offset of 2 along the tilted normal, not a
  // point worked out from the box again.
  const again = tiltedSectionPlane(moved, box, 1, -180);
  expect(again.tilt).toEqual([30, 180]);
  expect(again.origin).toEqual(close([5, 5, 20].map((value, axis) => value + 2 * (tilted.normal[axis] ?? 0))));
  expect(sectionTiltRings(moved, box).map(({ value }) => value)).toEqual([30, 0]);
  expect(vecLength(again.normal)).toBeCloseTo(1, 9);
});

// A direction without length or with NaN, or an origin of two numbers, refuses the whole plane. A
// tilt beyond 360 degrees only drops base and tilt, both together. Directions come back with
// length 1.
it.each<[unknown, SectionPlane | null]>([
  [null, null],
  [{ normal: [0, 0, 0], origin: [0, 0, 0] }, null],
  [{ normal: [0, 0, Number.NaN], origin: [0, 0, 0] }, null],
  [{ normal: [0, 0, 2], origin: [1, 2] }, null],
  [
    { normal: [0, 0, 2], origin: [1, 2, 3] },
    { normal: [0, 0, 1], origin: [1, 2, 3], label: "Face" },
  ],
  [
    { normal: [0, 0, 2], origin: [1, 2, 3], label: "Lid", base: [0, 3, 0], tilt: [10, 20] },
    { normal: [0, 0, 1], origin: [1, 2, 3], label: "Lid", base: [0, 1, 0], tilt: [10, 20] },
  ],
  [
    { normal: [0, 0, 2], origin: [1, 2, 3], base: [0, 3, 0], tilt: [10, 400] },
    { normal: [0, 0, 1], origin: [1, 2, 3], label: "Face" },
  ],
])("reads the saved plane %j", (saved, plane) => {
  expect(readSectionPlane(saved)).toEqual(plane);
});
