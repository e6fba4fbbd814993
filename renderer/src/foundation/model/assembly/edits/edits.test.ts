/*
 * Exercises the edits of components, joints, couplings and poses on small assemblies made of plain
 * values, without the kernel. The cases cover refusals and their messages, what goes along when a
 * part, a joint's DOF or a coupling disappears, and what an edit keeps or drops of the fields it
 * was given.
 */
import { expect, it } from "vitest";

import { assemblyOf, jointOf, part } from "#test/support/values/assemblies.ts";

import { addComponent, removeComponent, updateComponent } from "./components.ts";
import { addCoupling, removeCoupling, updateCoupling } from "./couplings.ts";
import { addJoint, updateJoint } from "./joints.ts";
import { renamePose, savePose } from "./poses.ts";

/**
 * A chain from "base" over "a" to "b", whose second joint has two DOFs. The coupling gears only
 * "y.turn", while the pose holds values for "x", "y.travel" and the coupling itself, so the tests
 * can tell which of them an edit removes.
 */
const ARM = assemblyOf([jointOf("x", "base", "a"), jointOf("y", "a", "b", { kind: "cylindrical" })], {
  couplings: [{ id: "gear", name: "Gear", gears: { "y.turn": 2 }, limits: [0, 9] }],
  poses: [{ id: "open", name: "Open", values: { x: 10, "y.travel": 5, gear: 1 } }],
});
/**
 * Joining "c" back to "a" would close this chain into a ring, although "a" is not yet moved by a
 * joint.
 */
const loose = assemblyOf([jointOf("x", "a", "b"), jointOf("y", "b", "c")]);

it.each<[string, () => unknown]>([
  ["That folder already is a component", () => addComponent(ARM, "a", "")],
  ['"a" moves on joint "x": a grounded', () => updateComponent(ARM, "a", { grounded: true })],
  ['That part already moves on joint "y"', () => addJoint(ARM, jointOf("", "c", "b"))],
  ['Joint "x" is part of a cycle', () => addJoint(loose, jointOf("", "c", "a"))],
  [
    'Joint "y" closes a loop',
    () => updateJoint(assemblyOf([jointOf("x", "b", "a"), jointOf("y", "a", "b")]), "x", { flip: true }),
  ],
  ['Joint "x" moves the grounded component "base"', () => updateJoint(ARM, "x", { flip: true })],
  ["A screw joint needs its lead", () => updateJoint(ARM, "x", { kind: "screw" })],
  ["Turn limits: low must be below high", () => updateJoint(ARM, "y", { limits: { value: [5, 5] } })],
  ['"y" is not a joint DOF (DOFs: x, y.turn, y.travel)', () => addCoupling(ARM, { gears: { y: 1 } })],
  ['The ratio of "x" must be a non-zero number', () => updateCoupling(ARM, "Gear", { gears: { x: 0 } })],
  ["Not a DOF of this assembly: y, z", () => savePose(ARM, "", { x: 1, y: 1, z: 1 })],
  ['A pose "Open" exists already', () => renamePose(savePose(ARM, "", {}).assembly, "Pose 1", " Open ")],
])("refuses: %s", (message, edit) => {
  // A string given to toThrow needs only to be contained in the message, so some cases state just
  // its beginning.
  expect(edit).toThrow(message);
});

// Removing "b" takes joint "y" with it, and a revolute "y" has the one DOF "y" in place of its
// former two; either way "y.turn" is gone, and with it the coupling and its value. Removing only
// the coupling leaves "y.travel" at 5.
it.each([
  ["a part", () => removeComponent(ARM, "b"), { x: 10 }],
  ["a kind of joint", () => updateJoint(ARM, "y", { kind: "revolute" }), { x: 10 }],
  ["a coupling", () => removeCoupling(ARM, "Gear"), { x: 10, "y.travel": 5 }],
])("takes the couplings and values of %s along", (_, edit, values) => {
  expect(edit()).toEqual(expect.objectContaining({ couplings: [], poses: [{ id: "open", name: "Open", values }] }));
});

it("grounds one component at a time", () => {
  // The blank name falls back to "Component", and "base", grounded until now, must lose its mark.
  const { assembly } = addComponent(ARM, "new", " ", true);
  expect(assembly.components.filter(({ grounded }) => grounded)).toEqual([
    { id: "comp-1", name: "Component", folderId: "new", grounded: true },
  ]);
});

it("writes only the fields that the kind of joint has", () => {
  const nut = jointOf("", "b", "c", { kind: "screw", lead: 2, hand: "left", limits: { value: [0, 9] } });
  // The kind in the third argument overrides the proposal's, so the lead, hand and limits of the
  // screw must all vanish.
  expect(addJoint(ARM, nut, { kind: "fixed" }).joint).toEqual({
    id: "joint-1",
    name: "Fixed 1",
    kind: "fixed",
    parent: part("b"),
    child: part("c"),
  });
  // The new joint comes third, after the two of ARM. A screw's limits count its turn, so [0, 9]
  // moves from value to turn, while the lead and hand are dropped.
  const sleeve = updateJoint(addJoint(ARM, nut).assembly, "Screw 1", { kind: "cylindrical" }).joints[2];
  expect(sleeve).toEqual({
    ...jointOf("joint-1", "b", "c"),
    name: "Screw 1",
    kind: "cylindrical",
    limits: { turn: [0, 9] },
  });
});

it.each([
  ["revolute", "slider"],
  ["slider", "cylindrical"],
] as const)("takes no limits of a %s joint for those of a %s one, which count in another unit", (from, to) => {
  // Both ways to change a kind are tried: updating a joint that exists, and adding a proposal with
  // another kind.
  const door = assemblyOf([jointOf("x", "a", "b", { kind: from, limits: { value: [0, 90] } })]);
  expect(updateJoint(door, "x", { kind: to }).joints[0]).toEqual(jointOf("x", "a", "b", { kind: to }));
  const proposal = jointOf("", "b", "c", { kind: from, limits: { value: [0, 90] } });
  expect(addJoint(door, proposal, { kind: to }).joint).not.toHaveProperty("limits");
});

it("keeps the id and the place of what it replaces", () => {
  // The new values replace the old ones instead of joining them, so "y.travel" is gone, and a
  // value of 0 is not stored.
  expect(savePose(ARM, "Open", { x: 0, gear: 2 }).assembly.poses).toEqual([
    { id: "open", name: "Open", values: { gear: 2 } },
  ]);
  expect(updateCoupling(ARM, "gear", { name: "" }).couplings).toEqual([{ ...ARM.couplings[0], name: "Coupling 1" }]);
});
