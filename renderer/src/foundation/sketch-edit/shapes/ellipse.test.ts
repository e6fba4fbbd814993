/*
 * Checks that angles start at the major axis and grow counter-clockwise.
 */
import { expect, it } from "vitest";

import { ellipseAngleOfPoint, sampleEllipse } from "./ellipse.ts";

/**
 * Stands upright: the major radius is 10 and the minor 5. From a quarter turn back to 0 the way
 * leads through the bottom at y = -9.
 */
const ellipse = [[1, 1], [1, 11], 5] as const;

it("finds the angle of the pointer, and draws from one such angle to another", () => {
  const angles = [ellipseAngleOfPoint(...ellipse, [-9, 1]), ellipseAngleOfPoint(...ellipse, [1, 3])] as const;
  expect(angles).toEqual([expect.closeTo(Math.PI / 2), expect.closeTo(0)]);
  const points = sampleEllipse(...ellipse, angles);
  expect(points[0]).toEqual([expect.closeTo(-4), expect.closeTo(1)]);
  expect(points.at(-1)).toEqual([expect.closeTo(1), expect.closeTo(11)]);
  expect(Math.min(...points.map(([, y]) => y))).toBeCloseTo(-9);
  expect(sampleEllipse(...ellipse)).toHaveLength(97);
});
