/*
 * Moves the side of a waved, upright tube one millimetre inwards through moveSides, then checks
 * that a smooth curve through the returned points keeps that distance from the original outline
 * between the points too.
 */
import { expect, it } from "vitest";

import { vecAdd, vecDistance, vecNormalize, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";

import type { DuctSide } from "./duct.ts";
import { moveSides } from "./outlines.ts";

const HEIGHT = 40;

/** Upright, with six waves in the whole outline. */
function placeAt(angle: number, z: number): { readonly point: Vec3; readonly normal: Vec3 } {
  // The slope is the derivative of the radius by the angle; the normal needs it to stand square to
  // the waves.
  const [radius, slope] = [30 + 2 * Math.cos(6 * angle), -12 * Math.sin(6 * angle)];
  const [x, y] = [Math.cos(angle), Math.sin(angle)];
  return {
    point: [radius * x, radius * y, z],
    normal: vecNormalize([radius * x + slope * y, radius * y - slope * x, 0]),
  };
}

it.each([1, 2])("draws as many points behind waves in an outline of %i sides as their wall needs", (count) => {
  const sides = Array.from({ length: count }, (_, face): DuctSide => ({
    face,
    // Angles run on from side to side: with two sides, the second at round 0.5 lies at 1.5π.
    at: (round, along) => placeAt((2 * Math.PI * (face + round)) / count, along * HEIGHT),
  }));
  const ends = [
    { point: [0, 0, 0], normal: [0, 0, -1] },
    { point: [0, 0, HEIGHT], normal: [0, 0, 1] },
  ] as const;
  // A null result leaves no points, so the smallest depth becomes Infinity and the test fails.
  const points = moveSides(sides, { distance: -1, ends })?.sections[0]?.[0] ?? [];
  const outline = Array.from({ length: 20_000 }, (_, index) => placeAt((index * Math.PI) / 10_000, 0).point);
  // Half-way between two points, a smooth curve runs about here.
  const between = points.slice(0, -3).flatMap((a, index) => {
    const [b, c, d] = points.slice(index + 1);
    return b && c && d ? [vecAdd(vecScale(vecAdd(b, c), 9 / 16), vecScale(vecAdd(a, d), -1 / 16))] : [];
  });
  // Outline samples lie about 0.01 mm apart, which hardly changes a distance of 1 mm.
  const depths = between.map((place) => Math.min(...outline.map((point) => vecDistance(place, point))));
  expect(Math.min(...depths)).toBeCloseTo(1, 2);
  expect(Math.max(...depths)).toBeCloseTo(1, 2);
});
