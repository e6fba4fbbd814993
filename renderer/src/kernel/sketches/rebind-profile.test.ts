/*
 * Checks how a profile is found again after its sketch was redrawn. One drawing supplies the
 * remembered regions, and each case then draws other curves under that same memory and asks for a
 * key of the first drawing. The outcome is judged by the warning, which also tells by what
 * evidence the region was found.
 */
import { expect, it } from "vitest";

import { regionMemoryOf } from "#foundation/model/profiles/following/region-memory/redrawn-region.ts";
import { sketchProfiles } from "#foundation/model/profiles/sketch-profiles.ts";
import type { SketchFeature } from "#foundation/model/sketch/sketch.ts";
import { circle, line, writtenSketch, type WrittenSketch } from "#test/support/sketch/written-sketch.ts";

import { rebindProfile } from "./rebind-profile.ts";

const POINTS: WrittenSketch["points"] = {
  m: [20, 0],
  n: [30, 0],
  a: [0, 0],
  b: [8, 0],
  c: [8, 8],
  d: [0, 8],
  e: [4, 0],
  f: [4, 8],
  g: [5, 0],
  h: [5, 8],
};
const SQUARE = { ab: line("a", "b"), bc: line("b", "c"), cd: line("c", "d"), da: line("d", "a") };
/**
 * The line ef halves the square at x = 4, so its left half is "ab+cd+da+ef". The circles reach x =
 * 23 and start at x = 27, and so stay separate regions.
 */
const DRAWN = { ...SQUARE, ef: line("e", "f"), c1: circle("m", 3), c2: circle("n", 3) };
const MEMORY = sketchProfiles(writtenSketch({ points: POINTS, curves: DRAWN })).map(regionMemoryOf);

// A case without a message expects no region. With gh at x = 5, the left part keeps ab, cd and da,
// while the right one shares just ab and cd with the lost half.
it.each<{
  name: string;
  key: string;
  curves: NonNullable<WrittenSketch["curves"]>;
  taken?: readonly string[];
  message?: string;
}>([
  {
    name: "is found by its place and size",
    key: "c2",
    curves: { c1: circle("m", 3), c9: circle("n", 3.01) },
    message: 're-bound by geometry to "c9"',
  },
  {
    name: "is not found where another profile of the step is",
    key: "c2",
    curves: { c1: circle("m", 3), c9: circle("n", 3) },
    taken: ["c9", "c1"],
  },
  {
    name: "is found by the edges that are left of it",
    key: "ab+cd+da+ef",
    curves: { ...SQUARE, gh: line("g", "h") },
    message: 're-bound to "ab+cd+da+gh" by its unchanged edges (ab, cd, da)',
  },
  {
    name: "is not found when its edges are left but bound nothing",
    key: "ab+cd+da+ef",
    curves: { ab: line("a", "b"), c1: circle("m", 3) },
  },
  {
    name: "is found when it is the only one left",
    key: "c2",
    curves: { c9: circle("m", 5) },
    message: `re-bound to the sketch's only remaining profile "c9"`,
  },
  { name: "is not found among several others", key: "c2", curves: { c8: circle("m", 5), c9: circle("a", 5) } },
])("a redrawn profile $name", ({ key, curves, taken = [], message }) => {
  // The curves are those of the case but the memory is of the first drawing, which is what makes
  // the sketch count as redrawn.
  const sketch: SketchFeature = {
    ...writtenSketch({ points: POINTS, curves }),
    regionMemory: MEMORY,
    id: "s",
    name: "Sketch 1",
    kind: "sketch",
    suppressed: false,
    plane: { kind: "plane", plane: "XY", offset: 0 },
  };
  const found = rebindProfile(key, sketchProfiles(sketch), new Set(taken), sketch);
  // An undefined message passes through the && and matches the undefined result of a failed
  // search.
  expect(found?.message).toBe(message && `Profile "${key}" of "Sketch 1" was redrawn; ${message} — check the result`);
});
