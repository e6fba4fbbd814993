/*
 * Checks the kinematics from joint values to the places of parts, along with the way back from a
 * wanted joint value to its coupling and the judging of joint trees. The placing cases run the
 * whole solver and follow one probe point, so the expected vectors can be worked out by hand.
 */
import { expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { NO_PLACEMENT, transformPointBy } from "#foundation/geometry/placement.ts";
import { assemblyOf, jointOf } from "#test/support/values/assemblies.ts";
import { near } from "#test/support/values/near.ts";

import type { Assembly } from "../assembly-document.ts";
import { resolveJointAxes } from "../axes/resolve-axis.ts";

import { setDofValue, type DofValues } from "./dof-values.ts";
import { solveComponentTransforms } from "./solve.ts";
import { validateJointTree } from "./validate-joint-tree.ts";

/** "c" lies in the folder of "b". */
const solve = (assembly: Assembly, values: DofValues) =>
  solveComponentTransforms({
    assembly,
    values,
    axes: resolveJointAxes(assembly, { bodies: [], sketches: [] }).axes,
    carriedBy: new Map([["component:c", "component:b"]]),
  });
const at = (degrees: number, radius: number, z = 0): Vec3 => [
  radius * Math.cos((degrees * Math.PI) / 180),
  radius * Math.sin((degrees * Math.PI) / 180),
  z,
];
/**
 * This axis stands 30 out along X, so the probe at x = 50 lies 20 beyond it. With the shoulder at
 * 30 and the elbow at 45 degrees, the tip is 30 out at 30 degrees plus 20 out at 75.
 */
const elbow = jointOf("elbow", "a", "b", { axis: { kind: "world", axis: "Z", origin: [30, 0, 0] } });
const gear = (gears: DofValues, id = "gear") => ({ id, name: id, gears });

// For the nut, 540 degrees are one and a half turns: it ends at 180 degrees and, with a lead of 2,
// has travelled 3. In the case with a coupling, 120 is clamped to 90 and the coupling's 5 to 1,
// its default upper limit; 90 + 1 * 2 gives 92, beyond the joint's own limit.
it.each<[string, Assembly, DofValues, Vec3]>([
  [
    "two links, the outer one listed first",
    assemblyOf([elbow, jointOf("shoulder", "base", "a")]),
    { shoulder: 30, elbow: 45 },
    [at(30, 30)[0] + at(75, 20)[0], at(30, 30)[1] + at(75, 20)[1], 0],
  ],
  ["a nut", assemblyOf([jointOf("j", "base", "b", { kind: "screw", lead: 2 })]), { j: 540 }, at(180, 50, 3)],
  [
    "a left-hand nut",
    assemblyOf([jointOf("j", "base", "b", { kind: "screw", lead: 2, hand: "left" })]),
    { j: 540 },
    at(180, 50, -3),
  ],
  [
    "a sleeve whose turn is limited",
    assemblyOf([jointOf("j", "base", "b", { kind: "cylindrical", limits: { turn: [-90, 90] } })]),
    { "j.turn": -100, "j.travel": 400 },
    at(-90, 50, 400),
  ],
  [
    "a limited joint and a coupling on top",
    assemblyOf([jointOf("j", "base", "b", { limits: { value: [0, 90] } })], { couplings: [gear({ j: 2 })] }),
    { j: 120, gear: 5 },
    at(92, 50),
  ],
  ["a joint named like a method", assemblyOf([jointOf("constructor", "base", "b")]), {}, [50, 0, 0]],
])("places %s, and what it carries", (_, assembly, values, expected) => {
  // Both parts are probed at the same point, since a carried part takes over the transform of its
  // carrier. A part that the solver does not list is at rest, hence NO_PLACEMENT.
  for (const key of ["component:b", "component:c"]) {
    const tip = transformPointBy(solve(assembly, values).get(key) ?? NO_PLACEMENT, [50, 0, 0]);
    expect(tip).toEqual(near(expected, 10));
  }
});

it("lists no part that a whole number of turns has brought back", () => {
  expect(solve(assemblyOf([elbow]), { elbow: 3600 }).size).toBe(0);
});

// For "x" the coupling goes to (30 - 10) / 40 = 0.5 and the joint's own 10 stays. Two couplings
// gear "y", so its own value is set instead.
it("moves the coupling for a joint that it alone drives", () => {
  const joints = [jointOf("x", "base", "a"), jointOf("y", "base", "b")];
  const assembly = assemblyOf(joints, { couplings: [gear({ x: 40, y: -20 }), gear({ y: 1 }, "other")] });
  expect(setDofValue(assembly, { x: 10 }, "x", 30)).toEqual({ x: 10, gear: 0.5 });
  expect(setDofValue(assembly, {}, "y", 30)).toEqual({ y: 30 });
});

it.each<[string, string]>([
  ["base>a a>b base>c", ""],
  ["base>a base>b a>b", "closedLoop 2"],
  ["base>a c>a", "twoParents 1"],
  ["a>a", "cycle 0"],
  ["b>c a>b b>a", "cycle 1"],
  ["a>base", "groundedChild 0"],
  ["base>gone", "missingComponent 0"],
])("judges the joints %s", (written, expected) => {
  // Each joint's id is its place in the written list, so "closedLoop 2" blames the third pair.
  const joints = written.split(" ").map((pair, index) => {
    const [parent = "", child = ""] = pair.split(">");
    return jointOf(String(index), parent, child);
  });
  const problems = validateJointTree(assemblyOf(joints));
  expect(problems.map(({ kind, ownerId }) => `${kind} ${ownerId}`).join()).toBe(expected);
});
