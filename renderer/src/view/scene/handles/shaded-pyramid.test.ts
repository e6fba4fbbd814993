/*
 * Checks that the visible faces of the pyramid differ clearly in brightness, from several sides,
 * by comparing the colours of the triangles drawn last.
 */
import { expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import type { Quad } from "./flat-shape.ts";
import { shadedPyramid } from "./shaded-pyramid.ts";

const UPRIGHT: Quad = [
  [1, 0, 0],
  [0, 1, 0],
  [-1, 0, 0],
  [0, -1, 0],
];
const LYING: Quad = [
  [0, 1, 0],
  [0, 0, 1],
  [0, -1, 0],
  [0, 0, -1],
];

it.each<[string, tip: Vec3, base: Quad, eye: Vec3, triangles: number]>([
  ["points down, in the home view", [0, 0, -2.2], UPRIGHT, [100, -100, 100], 3],
  ["points up, from the front", [0, 0, 2.2], UPRIGHT, [0, -100, 0], 2],
  ["points right, from the front", [2.2, 0, 0], LYING, [0, -100, 0], 2],
])("is no blot when it %s", (_name, tip, base, eye, triangles) => {
  // With white as the colour, the first number of each triangle is its brightness. Three corners
  // of four numbers make the step of 12 below.
  const [batch] = shadedPyramid(tip, base, eye, [1, 1, 1]).batches("triangles", { depthTest: false });
  // The triangles that can be seen come last.
  const seen = [...(batch?.colors ?? [])].filter((_, index) => index % 12 === 0).slice(-triangles);
  expect(Math.max(...seen) - Math.min(...seen)).toBeGreaterThan(0.15);
});
