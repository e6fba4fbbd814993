/*
 * Compares two former drawings with the same later one, a 60 by 40 rectangle around a circle, and
 * expects just the regions where nothing was filled before.
 */
import { expect, it } from "vitest";

import { circles, polygon, rectangle, together } from "#test/support/kernel/solid-steps.ts";
import { writtenSketch, type WrittenSketch } from "#test/support/sketch/written-sketch.ts";

import { sketchProfiles } from "../sketch-profiles.ts";

import { newOpenings } from "./new-openings.ts";

/**
 * The rim is 5 wide and open at the top from x = 25 to 35, so the circle's place lies outside the
 * former region.
 */
const ringWithGap = polygon(
  ...([
    [0, 0],
    [60, 0],
    [60, 40],
    [35, 40],
    [35, 35],
    [55, 35],
    [55, 5],
    [5, 5],
    [5, 35],
    [25, 35],
    [25, 40],
    [0, 40],
  ] as const),
);

it.each<[name: string, before: WrittenSketch, openings: readonly string[]]>([
  ["the inside of a ring whose gap was closed", ringWithGap, ["circle0"]],
  ["nothing in what was filled before", rectangle([0, 0], 60, 40), []],
])("finds %s", (_name, before, openings) => {
  const after = together(rectangle([0, 0], 60, 40), circles([30, 20, 12]));
  const [former, present] = [before, after].map((sketch) => sketchProfiles(writtenSketch(sketch)));
  expect([...newOpenings(former ?? [], present ?? [])].map(({ key }) => key)).toEqual(openings);
});
