/*
 * Puts single constraints on sketches that are far from meeting them and compares where all points
 * end up, so that a line or ellipse squashed to nothing would fail.
 */
import { expect, it } from "vitest";

import { resizedPlaces } from "#test/support/sketch/resized-places.ts";
import { line } from "#test/support/sketch/written-sketch.ts";

const oval = { o: [0, 0], m: [20, 0], n: [0, 10] } as const;

it("turns an upright line that is asked to be level, as long as it is", async () => {
  const upright = { points: { a: [0, 0], b: [0, 20] }, curves: { ab: line("a", "b") } } as const;
  expect(await resizedPlaces({ ...upright, constraints: ["horizontal ab"] })).toEqual({ a: [0, 0], b: [20, 0] });
});

it("moves a line to the rim of an ellipse rather than squash that", async () => {
  const round = { kind: "ellipse", center: "o", major: "m", minor: "n" } as const;
  const across = { points: { ...oval, a: [-30, 5], b: [30, 5] }, curves: { round, ab: line("a", "b") } } as const;
  // The line lies 5 above the centre and the ellipse reaches 10 that way, so both ends rise by 5.
  const touching = { ...oval, a: [-30, 10], b: [30, 10] };
  expect(await resizedPlaces({ ...across, constraints: ["tangent ab round"] })).toEqual(touching);
});

it("turns a line to run on from an elliptic arc, whose end stays", async () => {
  const bow = { kind: "ellipticArc", center: "o", major: "m", minor: "n", start: "m", end: "n" } as const;
  const kinked = { points: { ...oval, f: [0, 30] }, curves: { bow, nf: line("n", "f") } } as const;
  // The arc arrives at n heading left, so f comes to lie 20 to the left of n.
  expect(await resizedPlaces({ ...kinked, constraints: ["tangent bow nf"] })).toEqual({ ...oval, f: [-20, 10] });
});
