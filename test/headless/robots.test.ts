/** An agent models a mechanism in the built program and hands it to simulators. */
import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";

import { readZipDirectory } from "#foundation/basics/bytes/zip/read-zip.ts";

import { massError, massOfMesh, simulateRobot } from "../support/judges/mujoco.ts";
import { headlessForTests } from "../support/program/headless-for-tests.ts";
import { near } from "../support/values/near.ts";

import { Modeller, XY } from "./parts/part.ts";

/**
 * Models a bracket and a pin, joins them as a sliding mechanism and exports it as URDF with SRDF
 * and as SDF. The files are read back from disk and simulated, so that motion and mass are judged
 * apart from the program's own answers. Names full of signs run through the whole path, since
 * robot, links and mesh files all get their names from them. The refusals come in between, each
 * just before the step that removes its cause.
 */
const { client, folder, ask } = headlessForTests();

/** An angle bracket, and beside it a pin that was moved after it was made. */
async function modelParts(): Promise<readonly [bracket: string, pin: string]> {
  const modeller = new Modeller(client);
  const bar = { kind: "rectangle", center: [20, 4], width: 40, height: 8 };
  const { bodyId } = await modeller.step("extrude", "Bar", {
    profile: await modeller.sketch("Bar outline", XY, bar),
    distance: 6,
  });
  const arm = { kind: "rectangle", center: [4, 15], width: 8, height: 30 };
  const profile = await modeller.sketch("Arm outline", XY, arm);
  // The arm overlaps the bar in an 8 × 8 corner, and joining counts that corner once.
  await modeller.step("extrude", "Arm", { profile, distance: 6, operation: "join", targetBodyId: bodyId });
  const pin = await modeller.step("primitive", "Pin", { shape: "cylinder", radius: 3, height: 20 });
  // The move is a step of its own after the primitive, so an export that took the pin as first
  // made would put it in the wrong place.
  await modeller.step("transform", "Moved", { bodyId: pin.bodyId, dx: 100, dy: 5, dz: 0, rx: 30 });
  return [bodyId, pin.bodyId];
}

test("hands a posed mechanism with awkward names to simulators, in a folder or a ZIP", async () => {
  await ask("project.new", { name: 'Größe "1" -- a' });
  expect(await ask("export.urdf")).toMatchObject({ code: "invalidParams", message: "There are no bodies to export" });
  const [bracket, pin] = await modelParts();
  // Both names come down to the same letters apart from case, and would overwrite each other on a
  // file system that ignores case. The second link therefore gets a further `_2`.
  const names = ['Ärm & "Bügel" <1>', "arm bugel 1"];
  await ask("assembly.components.create", { bodyIds: [bracket], name: names[0], grounded: true });
  await ask("assembly.components.create", { bodyIds: [pin], name: names[1] });
  const slide = { parent: names[0], child: names[1], kind: "slider", axis: { kind: "world", axis: "X" }, name: "arm" };
  await ask("joint.create", slide);
  expect(await ask("export.urdf")).toMatchObject({
    code: "invalidParams",
    message: '"arm" has no travel limits, and a prismatic joint in URDF needs them.',
    details: { joint: "joint-1" },
  });
  await ask("joint.edit", { jointId: "joint-1", limits: { value: [-5, 20] } });
  // The mechanism is left away from its zero on purpose: the export must not take this pose for
  // the joint's origin.
  await ask("pose.set", { values: { "joint-1": 15 } });

  const urdf = await ask("export.urdf", { path: "robots/new/", effort: 5, velocity: 2, resolution: "fine" });
  expect(urdf).toMatchObject({ robot: "Gro_e_1_a", notes: [], validation: { urdf: { ok: true }, srdf: { ok: true } } });
  expect(readdirSync(join(folder, "robots/new/meshes"))).toEqual(["Arm_Bugel_1.stl", "arm_bugel_1_2.stl"]);
  const files = Array.from(urdf.files, (file) => {
    const path = String(Object(file).path);
    return { path, bytes: readFileSync(join(folder, "robots/new", path)) };
  });
  const robot = simulateRobot(files);
  // URDF counts in metres, so 0.01 is a slide of 10 mm along X. The pin moves by just that,
  // without the 15 mm of the pose.
  expect(robot.place(new Map([["arm", 0.01]]))("arm_bugel_1_2").t).toEqual(near([0.01, 0, 0], 8));
  // Compares the mass stated for a link with the one worked out from its exported mesh at a
  // density of 1240.
  const errorOf = (link: string): number =>
    massError(robot.massOf(link), massOfMesh(readFileSync(join(folder, `robots/new/meshes/${link}.stl`)), 1240));
  expect(errorOf("Arm_Bugel_1")).toBeLessThan(1e-4);
  // The kernel knows the true volume of the round pin.
  expect(errorOf("arm_bugel_1_2")).toBeLessThan(5e-3);

  // The ending chooses a ZIP whatever its case, and a name that begins with a digit gets an
  // underscore in front.
  const { path, written, validation } = await ask("export.sdf", { path: "arm.ZIP", name: "2nd", meshFormat: "glb" });
  expect([written, validation.sdf.ok]).toEqual([undefined, true]);
  const entries = [...readZipDirectory(readFileSync(path)).keys()];
  expect(entries.filter((name) => !name.includes("/meshes/"))).toEqual(
    ["model.sdf", "model.config", "NOTES.txt"].map((name) => `_2nd/${name}`),
  );
  const verdict = await ask("robot.validate", { format: "srdf", text: urdf.srdf, urdf: urdf.urdf });
  expect(verdict).toEqual({ ok: true, errors: [], warnings: [] });
  // SRDF is checked against the URDF it belongs to, so a broken URDF is reported even though the
  // SRDF text is the one that passed before.
  expect(await ask("robot.validate", { format: "srdf", text: urdf.srdf, urdf: "<robot/>" })).toMatchObject({
    errors: [{ code: "invalid_urdf" }],
  });
});
