/*
 * Checks the glyphs by their coordinates: first the polylines of single joints, then the coloured
 * batch for a posed chain of two joints.
 */
import { expect, it } from "vitest";

import { boxAround } from "#foundation/geometry/box3.ts";
import type { AssemblyJoint } from "#foundation/model/assembly/assembly-document.ts";
import { buildAssemblyScene } from "#foundation/model/assembly/assembly-scene.ts";
import { assemblyOf, jointOf } from "#test/support/values/assemblies.ts";
import { near } from "#test/support/values/near.ts";

import { buildJointGlyphs } from "./build-joint-glyphs.ts";
import { jointGlyph } from "./joint-glyph.ts";

const UPRIGHT = { origin: [0, 0, 0], direction: [0, 0, 1] } as const;

it("winds at most four turns about a long screw", () => {
  const [line, helix = []] = jointGlyph({ kind: "screw", lead: 1.5 }, UPRIGHT, [
    [
      [0, 0, 0],
      [0, 0, 100],
    ],
  ]);
  expect(line).toEqual([near([0, 0, -15]), near([0, 0, 115])]);
  expect(boxAround(helix)).toEqual([near([-12, -12, 0]), near([12, 12, 6])]);
});

it("points the arrow of a turn the way that a positive angle goes", () => {
  const [, arc = [], head] = jointGlyph({ kind: "revolute" }, UPRIGHT, []);
  // Without boxes the extent is -5 to 5, the margin 2 and the radius 1.5, so the arc lies at 5 + 2
  // / 2 = 6. Point 12 of 36 is a quarter turn: from +Y to -X, anticlockwise seen from above.
  expect([arc[0], arc[12], arc.at(-1)]).toEqual([near([0, 1.5, 6]), near([-1.5, 0, 6]), near([1.5, 0, 6])]);
  expect(head).toEqual([near([1.125, -0.6, 6]), near([1.5, 0, 6]), near([1.875, -0.6, 6])]);
});

/**
 * The sketch line belongs to a feature that the scene isn't given, so only the last known axis is
 * left to draw.
 */
const LOST: Partial<AssemblyJoint> = {
  axis: { kind: "sketchLine", featureId: "gone", entityId: "line" },
  lastAxis: { origin: [10, 0, 0], direction: [0, 0, 1] },
};

// The lost joint is selected as well, which shows that amber wins over orange.
it.each<[string, Partial<AssemblyJoint>, string[], number[]]>([
  ["blue", {}, [], [0.16, 0.55, 0.95]],
  ["orange when selected", {}, ["elbow"], [0.98, 0.55, 0.12]],
  ["amber when lost", LOST, ["elbow"], [0.95, 0.78, 0.15]],
])("draws an axis where its posed parent has it, %s", (_, fields, selected, colour) => {
  const elbow = jointOf("elbow", "a", "b", { axis: { kind: "world", axis: "Z", origin: [10, 0, 0] }, ...fields });
  const geometry = { bodies: [], sketches: [], datums: [] };
  const scene = buildAssemblyScene(assemblyOf([elbow, jointOf("shoulder", "base", "a")]), [], geometry, { parent: {} });
  // The shoulder's 90 degrees carry the elbow's axis from (10, 0) to (0, 10). The elbow's own 45
  // turn only its child and must not show.
  const values = { shoulder: 90, elbow: 45 };
  const [batch] = buildJointGlyphs({ scene, geometry, values, selected, proposal: null });
  // The elbow is first in the assembly, so the batch begins with both ends of its axis line: 5 for
  // the missing boxes and a margin of 2 make 7 each way.
  expect([...(batch?.positions.slice(0, 6) ?? [])]).toEqual(near([0, 10, -7, 0, 10, 7]));
  expect([...(batch?.colors.slice(0, 3) ?? [])]).toEqual(near(colour));
});
