/*
 * Sets a slanting rib between a floor and a wall that meet at a right angle, gives one length
 * another value, and checks that the watched end of the rib neither leaves its plate nor slides
 * into the corner.
 */
import { expect, test } from "vitest";

import { resizedPlaces } from "#test/support/sketch/resized-places.ts";
import { line, type WrittenSketch } from "#test/support/sketch/written-sketch.ts";

const rib: WrittenSketch = {
  points: { corner: [0, 0], foot: [80, 0], head: [0, 60], low: [62, 0], high: [0, 50] },
  curves: { floor: line("corner", "foot"), wall: line("corner", "head"), rib: line("low", "high") },
  constraints: [
    "coincident corner origin",
    "horizontal floor",
    "vertical wall",
    "pointOnObject low floor",
    "pointOnObject high wall",
  ],
};
/**
 * Each case that resizes a plate leaves out that plate's own dimension, which the new size takes
 * over; the rib's case holds both.
 */
const [length, height] = ["distance floor = 80", "distance wall = 60"];

test.each([
  ["floor gets shorter", { height }, "distance floor = 50", "low", 0, 50],
  ["wall gets lower", { length }, "distance wall = 40", "high", 1, 40],
  ["rib gets longer", { length, height }, "distance rib = 92", "low", 0, 80],
] as const)(
  "a rib stays on the plates between which it stands when the %s",
  async (_, dimensions, size, end, axis, most) => {
    const places = await resizedPlaces({ ...rib, dimensions }, size);
    expect(places[end]?.[axis]).toBeLessThan(most);
    // With the floor cut to 50, `low`, drawn at 62, must land between 25 and 50.
    expect(places[end]?.[axis]).toBeGreaterThan(most / 2);
  },
);
