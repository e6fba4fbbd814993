/*
 * Checks how an assembly becomes a tree of links and joints, using equal boxes in one place, so
 * that names, connections, limits and notes decide the outcome rather than shape. `modelOf` builds
 * a model from body ids and fields of the assembly, and `modelJoined` narrows that to two parts
 * with one joint between them. Several tests compare whole lists of notes, so the order in which
 * the builder and its helpers write them matters as much as their words.
 */
import { expect, it } from "vitest";

import type { AssemblyJoint } from "#foundation/model/assembly/assembly-document.ts";
import { stepOf } from "#test/support/kernel/growing-model.ts";
import { jointOf } from "#test/support/values/assemblies.ts";
import { robotOf } from "#test/support/values/robots.ts";
import { boxBody } from "#test/support/view/box-body.ts";

import { sanitizeRobotName } from "../robot-names.ts";

import { buildRobotModel, type RobotModelInput } from "./build-robot-model.ts";

/**
 * A cube of 10 mm weighs one gram at the density of 1 used here, which makes expected masses easy
 * to tell.
 */
const boxes = (...ids: readonly string[]) => ids.map((id) => boxBody(id, [0, 0, 0], [10, 10, 10]));
/**
 * With effort and velocity given, the builder adds no note on placeholder actuator limits, so
 * tests can expect an empty list.
 */
const MOTORS = { effort: 1, velocity: 1, densityOf: () => 1, robotName: "r" };
type Fields = Parameters<typeof robotOf>[1];

/**
 * The options come last and can replace whatever the robot or the motor values have set.
 */
const modelOf = (ids: readonly string[], fields: Fields, options: Partial<RobotModelInput> = {}) =>
  buildRobotModel({ ...robotOf(boxes(...ids), fields), ...MOTORS, ...options });
const modelJoined = (joint: Partial<AssemblyJoint>, options?: Partial<RobotModelInput>) =>
  modelOf(["base", "a"], { joints: [jointOf("j", "base", "a", joint)] }, options);

// Both `arm` bodies belong to one part, so they share a link of 2 g, and no base is added. Only
// loose bodies or parts without a joint call for `base_link`.
it("makes one part a robot without joints, and hangs loose parts and bodies on a base", () => {
  expect(modelOf(["arm:1", "arm:2"], {})).toMatchObject({
    links: [{ name: "arm", key: "component:arm", bodyIds: ["arm:1", "arm:2"], mass: { mass: 2e-3 } }],
    joints: [],
    rootLink: "arm",
    notes: [],
  });
  // `a` is listed first, but `base` is the grounded one and comes first among the expected parts.
  const components = ["a", "base"].map((id) => ({ id, name: id, folderId: id, grounded: id === "base" }));
  const { links, joints, notes } = modelOf(["a", "base", "loose"], { components });
  expect(links.map(({ name, bodyIds }) => [name, bodyIds])).toEqual([
    ["base_link", ["loose"]],
    ["base", ["base"]],
    ["a", ["a"]],
  ]);
  // Added joints are named after the link that they hold, followed by `_mount`.
  expect(joints.map(({ name, type, parent }) => `${name} ${type} ${parent}`)).toEqual([
    "base_mount fixed base_link",
    "a_mount fixed base_link",
  ]);
  expect(notes).toEqual([
    "1 body in no component is part of base_link.",
    '"a" has no joint to the rest: it is attached to base_link with a fixed joint (a robot description is one tree).',
  ]);
});

/**
 * Puts a fastener on the top face of a body. The step `washer` stands for the body `body:washer`,
 * which is how the next fastener can sit on it.
 */
const fastenerOn = (bodyId: string, id: string) =>
  stepOf("fastener", id, { plane: { kind: "face", face: { bodyId, key: "+z" } } });

// In the second case a component `body` would claim both fasteners by their ids. They still go
// with `a`, and the emptied component leaves neither a link nor a note.
it.each([["loose", ["base", "a"]] as const, ["in a part of their own", ["base", "a", "body"]] as const])(
  "lets fasteners that are %s move with the link on which they were put",
  (_, parts) => {
    const bodies = boxes("base", "a", "body:washer", "body:screw");
    const components = parts.map((id) => ({ id, name: id, folderId: id }));
    // The screw sits on the washer and the washer on `a`, so the link is found only by following
    // the chain to its end.
    const steps = [fastenerOn("a", "washer"), fastenerOn("body:washer", "screw")];
    const robot = robotOf(bodies, { components, joints: [jointOf("j", "base", "a")] }, steps);
    const { links, notes } = buildRobotModel({ ...robot, ...MOTORS });
    expect([links.map(({ bodyIds }) => bodyIds), notes]).toEqual([[["base"], ["a", "body:washer", "body:screw"]], []]);
  },
);

// Names that differ just in case count as equal, and links and joints share one set. The links
// take the first three, so the joint `Arm` becomes `Arm_4`; the unnamed one falls back to its id.
it("keeps names apart that files and simulators would confuse", () => {
  const names = ["Arm", "arm", "ARM!"];
  const components = names.map((name, index) => ({ id: `${index}`, name, folderId: `${index}` }));
  const joints = [jointOf("j", "0", "1", { name: "Arm" }), jointOf("k", "1", "2", { name: "" })];
  const model = modelOf(["0", "1", "2"], { components, joints });
  expect(model.links.map(({ name }) => name)).toEqual(["Arm", "arm_2", "ARM_3"]);
  expect(model.joints.map(({ name }) => name)).toEqual(["Arm_4", "k"]);
  // In turn: an accent and a space, a leading digit, nothing usable and so the fallback, surplus
  // underscores, and a name that is reserved.
  expect(["Ünterarm 2", "2nd", "手", "__a  b_", "world"].map((name) => sanitizeRobotName(name, "link"))).toEqual([
    "Unterarm_2",
    "_2nd",
    "link",
    "a_b",
    "_world",
  ]);
});

it("carries limits over, and needs them for what slides", () => {
  expect(modelJoined({ limits: { value: [-90, 180] } }).joints).toMatchObject([
    { type: "revolute", limits: { lower: -Math.PI / 2, upper: Math.PI } },
  ]);
  expect(() => modelJoined({ kind: "slider" })).toThrow('"j" has no travel limits, and a prismatic joint in URDF');
  // The lead sets the multiplier, −0.002 / 2π for a left hand, while the limits of ±0.05 m come
  // from the 50 mm of `unlimitedTravel`.
  const freely = modelJoined({ kind: "screw", lead: 2, hand: "left" }, { unlimitedTravel: 50 });
  expect(freely.joints).toMatchObject([
    { name: "j", type: "continuous", mimic: null },
    {
      name: "j_advance",
      limits: { lower: -0.05, upper: 0.05 },
      mimic: { joint: "j", multiplier: expect.closeTo(-0.002 / (2 * Math.PI), 12) },
    },
  ]);
  // The missing limits are noted before the screw itself, since the advance is worked out before
  // the screw's note is written.
  expect(freely.notes[0]).toBe('"j" has no turn limits: exported with ±50 mm (unlimitedTravel).');
});

it("says what became of joints that it can't write", () => {
  const joints = [
    jointOf("on nothing", "empty", "a"),
    jointOf("of nothing", "base", "empty"),
    jointOf("off", "base", "b", { suppressed: true }),
  ];
  // `empty` is a component for which no body is passed, so joints on either side of it have
  // nothing to connect.
  const components = ["base", "a", "b", "empty"].map((id) => ({ id, name: id, folderId: id }));
  // More notes may follow about how the parts were attached instead; just the ones on the joints
  // matter here.
  expect(modelOf(["base", "a", "b"], { components, joints }).notes.slice(0, 3)).toEqual([
    'Joint "of nothing" is left out: its moving part has no bodies to export.',
    'Joint "on nothing" is left out: the part it moves on has no bodies to export.',
    'Joint "off" is suppressed: its part is attached fixed.',
  ]);
  // Each part moves on the other, so neither can be the root. The pattern ends before the joint's
  // name and leaves open which of the two is blamed.
  const loop = [jointOf("j", "base", "a"), jointOf("k", "a", "base")];
  expect(() => modelOf(["base", "a"], { joints: loop })).toThrow(/^The joints do not form a tree: Joint "/u);
  const lost = { kind: "sketchLine", featureId: "gone", entityId: "line" } as const;
  expect(() => modelJoined({ axis: lost })).toThrow('The axis of "j" does not resolve (its face or edge is gone).');
});

/**
 * The keys are joint ids. A follower's multiplier is its own gear divided by its leader's.
 */
const gear = (name: string, gears: Readonly<Record<string, number>>) => ({ id: name, name, gears });

it("lets each joint follow one other, and none itself", () => {
  const joints = ["a", "b", "c"].map((id) => jointOf(id, "base", id, { name: `turn ${id}` }));
  // `gone` names no joint and is passed over. A gear of 0 doesn't count either, which leaves
  // `alone` with a single joint.
  const couplings = [
    gear("pair", { a: 2, b: -1, gone: 1 }),
    gear("back", { b: 1, a: 1 }),
    gear("again", { c: 1, b: 1 }),
    gear("alone", { a: 1, c: 0 }),
  ];
  // `pair` is the id of a coupling, and its value in the pose is what brings up the last note.
  const poses = [{ id: "p", name: "p", values: { a: 90, b: 45, pair: 1 } }];
  const model = modelOf(["base", "a", "b", "c"], { joints, couplings, poses });
  // In the order a, b, c: `b` has gear −1 and its leader 2, hence −0.5.
  expect(model.joints.map(({ mimic }) => mimic)).toEqual([
    null,
    { joint: "turn_a", multiplier: -0.5, offset: 0 },
    null,
  ]);
  expect(model.notes).toEqual([
    'Coupling "pair" is exported as <mimic>: "turn_b" follows "turn_a".',
    'Coupling "back": "turn_a" already leads "turn_b"; left independent.',
    'Coupling "back" is exported as <mimic>: "turn_a" follows "turn_b".',
    'Coupling "again": "turn_b" already follows another joint; left independent.',
    'Coupling "again" is exported as <mimic>: "turn_b" follows "turn_c".',
    'Coupling "alone" gears fewer than two exported joints: left out.',
    "Poses that move a coupling are written with the joints' own values only.",
  ]);
  // `b` is missing although the pose has 45 for it, because a follower's position comes from its
  // leader. `c` was never saved and gets 0.
  expect([...(model.poses[0]?.values ?? [])]).toEqual([
    ["turn_a", Math.PI / 2],
    ["turn_c", 0],
  ]);
});

// The saved 45 degrees lie beyond the upper limit of 30, so the pose is written with 30 degrees,
// which is π/6.
it("keeps saved poses to the limits that the joints have now", () => {
  const poses = [{ id: "p", name: "Up", values: { j: 45 } }];
  const joints = [jointOf("j", "base", "a", { limits: { value: [0, 30] } })];
  expect(modelOf(["base", "a"], { joints, poses }).poses[0]?.values).toEqual(new Map([["j", Math.PI / 6]]));
});
