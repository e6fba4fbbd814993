/** An agent joins parts in the built program, moves them, and hands the result to other programs. */
import { readFileSync } from "node:fs";
import { join, resolve } from "node:path";
import { beforeAll, beforeEach, expect, test, vi } from "vitest";

import { roundTo } from "#foundation/basics/math/round-to.ts";

import { lacksJudge } from "../support/judges/judges.mjs";
import { runJudge } from "../support/judges/run-judge.ts";
import { headlessForTests } from "../support/program/headless-for-tests.ts";

import { modelMechanism } from "./parts/mechanism.ts";
import { Modeller, XY } from "./parts/part.ts";

/**
 * One program and one folder serve the whole file, so files written by one test are still there
 * for the next.
 */
const { client, folder, ask } = headlessForTests();

vi.setConfig({ testTimeout: 180_000, hookTimeout: 180_000 });

/**
 * Filled once before the tests. The ids stay good because each test opens the very file that was
 * saved from these bodies.
 */
let bodies: Awaited<ReturnType<typeof modelMechanism>>;

/**
 * Three digits mean that a value may be off by less than 0.0005.
 */
const near = (...values: readonly number[]) => values.map((value) => expect.closeTo(value, 3));
const boxOf = async (bodyId: string) => (await ask("body.get", { bodyId })).bbox;
const world = (axis: string, origin = [0, 0, 0]) => ({ kind: "world", axis, origin });

beforeAll(async () => {
  await ask("project.new");
  bodies = await modelMechanism(new Modeller(client));
  await ask("project.save", { path: "loose.orvk" });
});
// Modelling is slow, so it happens once. Opening the saved file gives each test the bare bodies,
// without components, joints or poses from the test before.
beforeEach(() => ask("project.open", { path: "loose.orvk" }));

/** The screw is joint-1; then come the pinion, the wheel and the hinge. */
async function joinAll() {
  // Only the plate is made a component by name. The others come with the joints, and the order of
  // these calls fixes the ids that the tests use: the wheel, for one, is joint-3.
  await ask("assembly.components.create", { bodyIds: [bodies.plate], name: "Plate", grounded: true });
  const screw = await ask("joint.fromScrewOn", { featureId: "Nut on bolt" });
  const suggested = await ask("joint.suggest", { apply: true, includeBodies: true });
  // The first gear sets the measure, so the ratio in the answer is the wheel's turn for one turn
  // of the pinion.
  const gears = await ask("coupling.create", { gearJoints: ["joint-2", "joint-3"] });
  return { screw, suggested, gears };
}

test("finds the joints in the geometry, and applies a pose in one step of undo", async () => {
  const { screw, suggested, gears } = await joinAll();
  expect(screw).toMatchObject({
    joint: { kind: "screw", lead: 2, childName: "Nut", resolvedAxis: { direction: near(0, 0, -1) } },
    reason: 'From "Nut on bolt": lead 2 mm, right-hand, zero where it is screwed on',
  });
  // 18 mm at a lead of 2 mm are 9 turns, which makes -3240 degrees.
  expect(screw.joint.limits.value[0]).toBe((-18 / 2) * 360);
  expect(suggested.suggestions).toMatchObject([
    { kind: "revolute", parentName: "Plate", childName: "Pinion", gap: 0.2, overlap: 6 },
    { kind: "revolute", parentName: "Plate", childName: "Wheel" },
    { parentName: "Hinge A", limits: { value: [0, 180] }, reason: "Coaxial cylinders (Ø4 and Ø4.6): a revolute joint" },
  ]);
  // 20 / 40 teeth give 0.5, and the sign is negative because meshing gears turn against each
  // other.
  expect(gears).toMatchObject({
    coupling: { gears: { "joint-2": 1, "joint-3": -0.5 } },
    reason: "20/40 teeth: ratio -0.5",
  });
  // Joints that exist are not suggested a second time.
  expect((await ask("joint.suggest")).suggestions).toEqual([]);

  // 540 degrees are one and a half turns, so the nut travels 1.5 × 2 = 3 mm. In the next call the
  // wheel's 45 degrees turn the pinion by 45 / -0.5 = -90.
  await ask("pose.set", { values: { "joint-1": 540, "joint-4": 90 } });
  // The wheel drives the pinion.
  expect((await ask("pose.set", { dof: "joint-3", value: 45 })).effective).toMatchObject({ "joint-2": -90 });
  // Taken while the pose is set but not applied. A pose leaves the boxes of the bodies alone, so
  // these are the places to compare with.
  const [nut, lid] = [await boxOf(bodies.nut), await boxOf(bodies.lid)];
  // Nut, pinion, wheel and lid have moved, which makes four steps that a single undo takes back.
  expect((await ask("pose.apply")).steps).toHaveLength(4);
  // The pose is cleared once it is applied, or the parts would be moved a second time.
  expect(await ask("pose.get")).toMatchObject({ posed: false, source: null });
  expect((await boxOf(bodies.nut)).min).toEqual(near(nut.min[0], nut.min[1], nut.min[2] - 3));
  expect(await boxOf(bodies.lid)).toMatchObject({ min: near(-14, 35, 0), max: near(-6, 75, 28.3) });
  expect(await ask("assembly.get")).toMatchObject({ problems: [], missingAxes: [] });
  await ask("history.undo");
  expect([await boxOf(bodies.nut), await boxOf(bodies.lid)]).toEqual([nut, lid]);
});

// Base carries Arm, and Arm carries both Lid and Hand. When the arm turns, the axes of the two
// joints behind it have to turn along, or the second half of the pose would swing lid and hand
// about places that the arm has left.
test("takes an elbow along when its shoulder is applied, so that twice half a pose is the whole", async () => {
  const joint = (parent: string, child: string, axis: object) =>
    ask("joint.create", { parent, child, kind: "revolute", axis });
  await ask("assembly.components.create", { bodyIds: [bodies.plate], name: "Base" });
  await ask("assembly.components.create", { bodyIds: [bodies.leaf], name: "Arm" });
  await ask("assembly.components.create", { bodyIds: [bodies.lid], name: "Lid" });
  await ask("assembly.components.create", { bodyIds: [bodies.bolt], name: "Hand" });
  await joint("Base", "Arm", world("Z", [5, 0, 0]));
  // The key of a face begins with the body's id without its "body:" prefix.
  const pin = { bodyId: bodies.leaf, key: `${bodies.leaf.slice("body:".length)}:a:pin` };
  await joint("Arm", "Lid", { face: pin });
  await joint("Arm", "Hand", world("Z", [20, 30, 0]));
  const joints = (await ask("joint.list")).joints;
  // The ends of the chain are enough, since they take part in every turn before them.
  const places = async () => [await boxOf(bodies.lid), await boxOf(bodies.bolt)];

  await ask("pose.apply", { values: { "joint-1": 240, "joint-2": 70, "joint-3": 100 } });
  // The expected boxes allow for rounding, because the same place is reached below by two
  // applications in place of one.
  const whole = (await places()).map(({ min, max }) => ({ min: near(...min), max: near(...max) }));
  await ask("history.undo");
  expect((await ask("joint.list")).joints).toEqual(joints);
  // Half of 240, 70 and 100, to be applied twice.
  const half = { values: { "joint-1": 120, "joint-2": 35, "joint-3": 50 } };
  await ask("transaction.begin");
  // Joints cannot be deleted while a transaction is open, whereas poses can be applied in one.
  expect(await ask("joint.delete", { jointId: "joint-1" })).toMatchObject({ code: "transactionState" });
  await ask("pose.apply", half);
  expect(await ask("pose.apply", half)).toMatchObject({ committed: false });
  // Two poses are applied by now, yet the list of joints answers as before until the transaction
  // is committed.
  expect((await ask("joint.list")).joints).toEqual(joints);
  const { revision } = await ask("transaction.commit");
  expect(await places()).toMatchObject(whole);
  // The commit is the last change: the moved joints do not add a revision of their own.
  expect((await ask("assembly.get")).revision).toBe(revision);
  await ask("joint.delete", { jointId: "joint-3" });
  // A world axis can only be X, Y or Z. The arm's turn of 120 degrees about Z leaves a Z axis
  // parallel to itself, but takes X to a direction that has no such name, so the pose is refused.
  await joint("Arm", "Hand", world("X"));
  expect(await ask("pose.apply", half)).toMatchObject({
    code: "conflict",
    message: expect.stringContaining("Revolute 3"),
  });
});

test("moves as before once the History is merged, also when the project is opened again", async () => {
  await joinAll();
  await ask("joint.create", { parent: "Hinge A", child: "Bolt", kind: "slider", axis: world("Z") });
  const { copies } = await ask("assembly.instance", { componentId: "Nut", placements: [{ translate: [0, 40, 0] }] });
  const [copy] = copies;
  // The lowest flat face of the copied nut. The joint hangs on a face of a copy, a reference that
  // the merge has to carry over.
  const seat = { bodyId: copy.bodyIds[0], select: "<Z and %PLANE" };
  await ask("joint.create", { parent: "Plate", child: copy.ref, kind: "revolute", axis: { face: seat } });
  const pin = { bodyId: bodies.leaf, key: `${bodies.leaf.slice("body:".length)}:a:pin` };
  // With 4 as both bounds, the check passes only while the key still leads to the pin and its
  // diameter.
  await ask("checks.add", {
    kind: "length",
    params: { target: { kind: "face", face: pin }, quantity: "diameter", min: 4, max: 4 },
  });
  // The pinion's joint-2 is missing here because the coupling moves it along with joint-3.
  const dofs = ["joint-1", "joint-3", "joint-4", "joint-6"];
  // At t = 3, where the study is evaluated below, each of these stands at 30 × 3 = 90.
  await ask("motion.studies.create", { name: "All", tracks: dofs.map((dof) => ({ dof, expr: "30 * t" })) });
  const mechanism = async () => {
    const { bodies: placed, problems } = await ask("motion.evaluate", { study: "All", t: 3 });
    // Only the boxes are compared, rounded and sorted, so neither the ids nor the order of the
    // bodies matter.
    const places = Array.from(placed, (body) => {
      const { min, max } = Object(body);
      return [...min, ...max].map((value) => roundTo(value, 2)).join(" ");
    });
    const { missingAxes } = await ask("assembly.get");
    const { summary } = await ask("checks.run");
    return { places: places.toSorted(), problems, missingAxes, summary };
  };
  const before = await mechanism();
  expect(before).toMatchObject({ problems: [], missingAxes: [], summary: { passed: 1 } });

  await ask("history.merge");
  expect(await mechanism()).toEqual(before);
  await ask("project.save", { path: "merged.orvk" });
  await ask("project.open", { path: "merged.orvk" });
  // The second comparison shows that the merged references also survive being written to a file
  // and read again.
  expect(await mechanism()).toEqual(before);
});

test("writes a sidecar for the very STEP file beside it, and gets the same mechanism back from it", async () => {
  await joinAll();
  await ask("pose.save", { name: "Open", values: { "joint-1": -360, "joint-4": 110, "coupling-1": 30 } });
  // Reduces the assembly to what has to come back from the sidecar. Parts are named by their body
  // ids, as the import creates the components anew, and axes are rounded to 4 digits.
  const motion = async () => {
    const { joints, components, couplings, poses } = await ask("assembly.get");
    const bodiesOf = (part: object) =>
      components.find(({ id }: { id: string }) => id === Object(part).componentId).bodyIds;
    const moves = Array.from(joints, (joint) => {
      const { id, kind, parent, child, limits, lead, axis, resolvedAxis } = Object(joint);
      const line = [...resolvedAxis.origin, ...resolvedAxis.direction].map((value) => roundTo(value, 4));
      return { id, kind, limits, lead, line, liesOn: axis.kind, parts: [bodiesOf(parent), bodiesOf(child)] };
    });
    return { moves, gears: couplings[0].gears, values: poses[0].values };
  };
  await ask("assembly.components.update", { componentId: "Plate", name: "Body 1" });
  const before = await motion();
  await ask("assembly.exportSidecar", { path: "a.step.json", stepPath: "a.step" });
  const { documentHash, kinematics } = JSON.parse(readFileSync(join(folder, "a.step.json"), "utf8"));
  // The tool prints the hash as 64 hex digits followed by the file's name. An outside program does
  // the sum, so the sidecar is tied to the bytes that are really on disk.
  expect(runJudge("sha256sum", join(folder, "a.step")).slice(0, 64)).toBe(documentHash);
  expect(kinematics.mates[0]).toMatchObject({ kind: "cylindrical", parent: "#Bolt", child: "#Nut" });
  // The screw is written as a cylindrical mate with a coupling between its turn and its travel: 2
  // mm for 360 degrees.
  expect(kinematics.couplings[0]).toMatchObject({ name: "joint-1_screw", gears: { "joint-1.travel": 2 / 360 } });

  // The reopened project has the same bodies but no assembly, so all that is compared next comes
  // from the sidecar.
  await ask("project.open", { path: "loose.orvk" });
  expect(await ask("assembly.importSidecar", { path: "a.step.json" })).toMatchObject({ poses: ["Open"], notes: [] });
  expect(await motion()).toEqual(before);
  // The import is one step of undo, with its components, joints, couplings and poses.
  await ask("history.undo");
  expect(await ask("assembly.get")).toMatchObject({ components: [], joints: [], couplings: [], poses: [] });
});

test("names the bodies of the STEP file beside a sidecar as its labels do", async () => {
  await joinAll();
  await ask("assembly.exportSidecar", { path: "a.step.json", stepPath: "a.step" });
  await ask("project.new");
  // The bodies now come from the STEP file and not from the saved project, so the sidecar has to
  // find them by their labels.
  await ask("import.step", { path: "a.step" });
  expect(await ask("assembly.importSidecar", { path: "a.step.json" })).toMatchObject({ notes: [] });
});

test.skipIf(lacksJudge("python3"))("lists the parts in a file that Python reads cell for cell", async () => {
  // A comma, quotes and a line break all need quoting in CSV. The leading equals sign would make
  // the cell a formula in a spreadsheet, so an apostrophe is expected in front of it.
  const name = '=1+1, "left"\nplate';
  await ask("assembly.components.create", { bodyIds: [bodies.plate, bodies.bolt], name });
  const placements = [1, 2, 3].map((row) => ({ translate: [0, 100 * row, 0] }));
  const { copies, featureId } = await ask("assembly.instance", { componentId: "comp-1", placements });
  // Each copy has two bodies, numbered on from 0, so the third copy holds 4 and 5.
  expect(copies[2].bodyIds).toEqual([4, 5].map((number) => `body:${featureId}:${number}`));
  // Bodies can be copied without a component, and the list has to count these too: pinion and nut
  // come to 2 each.
  await ask("assembly.instance", { bodyIds: [bodies.pinion, bodies.nut], placements: [{ translate: [200, 0, 0] }] });
  await ask("bom.get", { format: "csv", path: "bom.csv" });
  // An empty newline leaves line breaks to the csv module, so the one inside the name arrives
  // unchanged.
  const reader = "import csv, json, sys; print(json.dumps(list(csv.DictReader(open(sys.argv[1], newline='')))))";
  const rows = JSON.parse(runJudge("python3", "-c", reader, join(folder, "bom.csv")));
  // 80 × 50 × 4 plus two cylinders of 2.5 mm radius and 8 mm length are 16,314.16 mm³. At 1.24 g
  // per 1000 mm³ that is 20.23 g, and Number drops the zero that toFixed(3) leaves at the end.
  const plateMass = ((80 * 50 * 4 + 2 * Math.PI * 2.5 ** 2 * 8) * 1.24) / 1000;
  expect(rows).toMatchObject([
    {
      Item: "1",
      Qty: "4",
      Name: `'${name}`,
      "Mass (g)": String(Number(plateMass.toFixed(3))),
      Source: "modelled",
      Licence: "",
    },
    { Qty: "4", Designation: "M16×30 ISO 4762", Description: "Socket Head Cap Screw", Source: "library" },
    { Qty: "2", Name: "Pinion" },
    { Qty: "1", Name: "Wheel" },
    { Name: "Hinge A" },
    { Name: "Hinge B" },
    { Qty: "2", Designation: "M16 ISO 4032" },
  ]);
});

test("joins two picks, refuses what a project could not hold, and still saves", async () => {
  // The direction that is passed in decides which way the axis points. Without it, the screw made
  // from the step further up runs along -Z.
  expect(await ask("joint.create", { ...bodies.threads, direction: [0, 0, 1] })).toMatchObject({
    joint: { name: "Screw 1", lead: 2, resolvedAxis: { direction: near(0, 0, 1) } },
    reason: "Two modelled threads: a screw joint, lead 2 mm, right-hand",
  });
  const profile = await new Modeller(client).sketch(
    "Rail",
    { ...XY, offset: -3 },
    { kind: "rectangle", center: [0, 0], width: 5, height: 30 },
  );
  // The sketch lies at -3 and is extruded by 3, so the top of the rail ends at 0.
  const rail = await new Modeller(client).step("extrude", "Rail", { profile, distance: 3, operation: "new" });
  const picks = {
    moving: { bodyId: rail.bodyId, select: ">Z" },
    fixed: { face: { bodyId: bodies.plate, select: "<Z" } },
  };
  // The axis of the client's choice counts for more than the one that the picks suggest.
  const across = await ask("joint.create", { ...picks, axis: world("X") });
  expect(across.joint.resolvedAxis.direction).toEqual([1, 0, 0]);
  await ask("joint.delete", { jointId: across.joint.id });
  const { joint } = await ask("joint.create", { ...picks, limits: { value: [-5, 5] } });
  // Two flat faces suggest a slider along the long side of the rail, which is 30 in Y against 5 in
  // X. Either sense of the axis will do, hence the absolute values.
  expect([joint.kind, joint.resolvedAxis.direction.map(Math.abs)]).toEqual(["slider", [0, 1, 0]]);
  // A joint can be named as well as given by id. Null takes the limits away, where leaving them
  // out would not ask for any change.
  const edited = await ask("joint.edit", { jointId: "Slider 1", limits: null, reverse: true });
  expect(edited.joint.limits).toBeUndefined();
  expect(edited.joint.resolvedAxis.direction[1]).toBe(-joint.resolvedAxis.direction[1]);

  // Kept to show after the refusals, and after saving and opening, that none of the refused calls
  // left a trace.
  const before = await ask("assembly.get");
  const pair = { parent: "Nut", child: "Bolt", kind: "revolute" };
  // Each row holds the method, its parameters, the error code and a part of the message. Nut and
  // Bolt are joined by the threads already, so a second joint closes a cycle. The name
  // "constructor" exists on every plain object and must still not pass for a DOF, and 201
  // characters are one too many.
  const refused = [
    ["joint.create", { ...pair, axis: world("Q") }, "invalidParams", "axis.axis: expected X, Y or Z"],
    ["joint.create", { ...pair, axis: world("Z") }, "conflict", "is part of a cycle"],
    [
      "joint.create",
      { ...pair, axis: { kind: "sketchLine", featureId: "a", entityId: "b" } },
      "referenceNotFound",
      "axis:",
    ],
    ["joint.create", { moving: picks.moving }, "invalidParams", "fixed: expected a face or edge {bodyId, key}"],
    ["joint.create", { ...pair, child: "Axle" }, "notFound", 'No component "Axle"'],
    ["joint.edit", { jointId: "joint-1", name: "x".repeat(201) }, "invalidParams", "at most 200 characters"],
    ["joint.fromScrewOn", { featureId: "Hinge" }, "notFound", '"Hinge" is not a Screw On step'],
    ["coupling.create", { gearJoints: ["joint-1", "joint-2"] }, "invalidParams", "Couple two revolute joints"],
    ["pose.set", { values: { constructor: 1 } }, "invalidParams", "Not a DOF: constructor"],
    ["pose.apply", {}, "invalidParams", "The pose moves nothing"],
    ["pose.apply", { values: { "joint-1": 20, "Slider 1": 3 } }, "invalidParams", "Not a DOF: Slider 1"],
    ["export.3mf", { path: "refused.3mf", pose: { "Slider 1": 3 } }, "invalidParams", "Not a DOF: Slider 1"],
    ["assembly.importSidecar", { sidecar: "{" }, "invalidParams", "JSON"],
    ["assembly.importSidecar", {}, "invalidParams", "Give sidecar, path or data"],
  ] as const;
  // A refusal comes back as an answer with a code and does not throw, so all the calls can be
  // awaited together.
  const answers = await Promise.all(refused.map(([method, params]) => ask(method, params)));
  expect(answers).toMatchObject(refused.map(([, , code, text]) => ({ code, message: expect.stringContaining(text) })));
  await ask("project.save", { path: "joined.orvk" });
  await ask("project.open", { path: "joined.orvk" });
  // Only the revision may differ after opening; all the rest has to be equal.
  expect(await ask("assembly.get")).toEqual({ ...before, revision: expect.any(Number) });
  // A joint cannot stay without one of its parts, so it goes with the component.
  expect(await ask("assembly.components.delete", { componentId: "Bolt" })).toMatchObject({ removedJoints: 1 });
});

test("writes the parts into a 3MF where a pose puts them", async () => {
  await joinAll();
  await ask("export.3mf", { path: "open.3mf", bodyIds: [bodies.lid], pose: { "joint-4": 90 } });
  const [{ min, max }] = (await ask("import.mesh", { path: "open.3mf" })).meshes;
  // The same box as when this pose is applied to the lid itself, so export and apply agree. One
  // decimal is enough for a mesh, which only approximates round faces.
  expect([...min, ...max].map((value) => roundTo(value, 1))).toEqual([-14, 35, 0, -6, 75, 28.3]);
});

test("the example moves, and a viewer gets all that it needs to move it", async () => {
  // The program resolves relative paths in its own folder, so the example is given by its full
  // path.
  await ask("project.open", { path: resolve("examples/mechanism.orvk") });
  expect(await ask("pose.set", { pose: "Open" })).toMatchObject({ source: "pose", posed: true });
  const { bodies: shown, assembly, lease } = await ask("viewer.scene");
  expect(shown.map(({ part }: { part: string }) => part)).toEqual([
    "Plate",
    "Pinion",
    "Wheel",
    "Hinge A",
    "Hinge B",
    "Bolt",
    "Nut",
  ]);
  // Whether the lease is held does not matter here, only that the viewer is told.
  expect([typeof lease.held, assembly.problems]).toEqual(["boolean", []]);
  expect([assembly.axes.length, assembly.dofs.length]).toEqual([4, 5]);
});
