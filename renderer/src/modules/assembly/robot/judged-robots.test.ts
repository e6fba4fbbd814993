/** Robot programs read the packages, and must see the mechanism that the assembly shows. */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import { describe, expect, it, onTestFinished } from "vitest";

import { seededRandom } from "#foundation/basics/math/seeded-random.ts";
import { vecDistance } from "#foundation/basics/math/vec3.ts";
import { NO_PLACEMENT, transformPointBy } from "#foundation/geometry/placement.ts";
import { posePartTransforms } from "#foundation/model/assembly/assembly-scene.ts";
import { assemblyDofs } from "#foundation/model/assembly/kinematics/dofs.ts";
import { lacksJudge } from "#test/support/judges/judges.mjs";
import { massError, massOfMesh, simulateRobot } from "#test/support/judges/mujoco.ts";
import { runJudge } from "#test/support/judges/run-judge.ts";
import { near } from "#test/support/values/near.ts";
import { everyJoint, nestedParts } from "#test/support/values/robots.ts";

import { buildRobotPackage, type RobotPackage, type RobotPackageOptions } from "./robot-package.ts";

/**
 * Options are spread last, so a test names only what differs from a URDF with STL meshes. The
 * default name holds an umlaut and a space, neither of which survives `sanitizeRobotName`.
 */
const packageOf = (options: Partial<RobotPackageOptions> = {}, robot = everyJoint()): Promise<RobotPackage> =>
  buildRobotPackage(robot, { format: "urdf", name: "Prüf Stand", meshFormat: "stl", ...options });

/**
 * Writes the package into a new temporary folder and answers where a file of it lies on disk. Call
 * it while a test runs: the cleanup is tied to that test, and the folder is gone once it finishes.
 */
function onDisk({ files }: RobotPackage): (name: string) => string {
  const folder = mkdtempSync(join(tmpdir(), "korvath-robot-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  for (const { path, bytes } of files) {
    // Paths such as `meshes/wheel.stl` need their folder first; `recursive` also keeps the call
    // from failing when an earlier file has already made it.
    mkdirSync(dirname(join(folder, path)), { recursive: true });
    writeFileSync(join(folder, path), bytes);
  }
  return (name) => join(folder, name);
}

// Reaches the same point in two ways, through the simulator's joints and through the assembly's
// own posing, for twenty poses. The seed is fixed, so a failing round fails again in the next run.
it.each([everyJoint, nestedParts])("moves in a simulator as in the assembly: %o", async (makeRobot) => {
  const { scene } = makeRobot();
  const { model, files } = await packageOf({}, makeRobot());
  const robot = simulateRobot(files);
  const random = seededRandom(7);
  // A point away from the origin, with three different coordinates, shows a wrongly turned link
  // that a comparison of origins alone would miss.
  const probe = [10, 20, 30] as const;
  for (let round = 0; round < 20; round++) {
    const values = Object.fromEntries(
      assemblyDofs(scene.assembly)
        .filter(({ kind }) => kind !== "coupling")
        .map(({ id, limits }) => {
          // Without limits a turn may go beyond a full circle both ways, so positions above 360
          // degrees are tried too.
          const [low, high] = limits ?? [-400, 400];
          return [id, low + random() * (high - low)];
        }),
    );
    // The wheels are geared.
    values["axle-2"] = -0.5 * (values["axle"] ?? 0);
    // Stored values become the simulator's radians and metres here: 90 degrees times π/180 is
    // about 1.571.
    const positions = new Map(
      [...model.dofJoints].map(([dof, { joint, factor }]) => [joint, (values[dof] ?? 0) * factor]),
    );
    // Followers come second because they read their leader's position from the map. One that
    // already got a position from its own degree of freedom has it replaced here.
    for (const { name, mimic } of model.joints) {
      if (mimic) positions.set(name, (positions.get(mimic.joint) ?? 0) * mimic.multiplier + mimic.offset);
    }
    const placeOf = robot.place(positions);
    const moved = posePartTransforms(scene, values);
    for (const { name, key, originMm, helper } of model.links) {
      // A helper stands for no part of the assembly, so there is nothing to compare it with.
      if (helper) continue;
      const { m, t } = placeOf(name);
      // The simulator places links in metres. Only the translation is scaled, as a rotation has no
      // unit.
      const there = transformPointBy({ m, t: [1000 * t[0], 1000 * t[1], 1000 * t[2]] }, probe);
      // A link's frame starts at `originMm` with its axes parallel to the assembly's, so adding
      // the two gives the probe's place before anything moves.
      const inAssembly = [originMm[0] + probe[0], originMm[1] + probe[1], originMm[2] + probe[2]] as const;
      const expected = transformPointBy(moved.get(key) ?? NO_PLACEMENT, inAssembly);
      expect(vecDistance(there, expected), `${name} in round ${round}`).toBeLessThan(0.001);
    }
  }
});

it("weighs in a simulator what its meshes would, each of its material", async () => {
  const { model, files } = await packageOf();
  const robot = simulateRobot(files);
  for (const { name, bodyIds } of model.links) {
    const mesh = files.find(({ path }) => path === `meshes/${name}.stl`);
    if (!mesh) continue;
    // One steel body makes the whole link count as steel, so the expectation holds only while no
    // link mixes materials.
    const isSteel = bodyIds.some((id) => id === "wheel" || id === "body:copies:0");
    const [ours, expected] = [robot.massOf(name), massOfMesh(mesh.bytes, isSteel ? 7850 : 1240)];
    expect(massError(ours, expected)).toBeLessThan(1e-4);
    expect(ours.centre).toEqual(near(expected.centre, 8));
  }
});

it("says that Gazebo gets no couplings", async () => {
  const { text, model } = await packageOf({ format: "sdf" });
  expect(text).not.toContain("mimic");
  // The note has to be the last one: a step that adds notes after it would break this test.
  expect(model.notes.at(-1)).toContain("coupled joints move independently");
});

/**
 * Accepts both kinds of quotes, but finds a link only when `name` is its first attribute.
 */
const linksIn = (text: string): readonly string[] =>
  Array.from(text.matchAll(/<link name=['"](.*?)['"]/gu), ([, name = ""]) => name);

describe.skipIf(lacksJudge("liburdfdom-tools", "ignition-tools", "libsdformat-dev"))("ROS and Gazebo", () => {
  it.each([everyJoint, nestedParts])("lose no link that moves: %o", async (makeRobot) => {
    const urdf = await packageOf({}, makeRobot());
    const file = onDisk(urdf)(`${urdf.model.name}.urdf`);
    expect(runJudge("check_urdf", file)).toContain(`root Link: ${urdf.model.rootLink} has`);
    // The conversion to SDF merges a link on a fixed joint into its parent, so just the others are
    // expected. The root is no joint's child and therefore stays among them.
    const fixed = new Set(urdf.model.joints.filter(({ type }) => type === "fixed").map(({ child }) => child));
    const moving = urdf.model.links.map(({ name }) => name).filter((name) => !fixed.has(name));
    expect(linksIn(runJudge("ign", "sdf", "-p", file)).toSorted()).toEqual(moving.toSorted());
  });

  it.each([everyJoint, nestedParts])("accept the model folder: %o", async (makeRobot) => {
    const sdf = await packageOf({ format: "sdf" }, makeRobot());
    expect(runJudge("ign", "sdf", "-k", onDisk(sdf)("model.sdf"))).toContain("Valid.");
    // A screw has two joints in the model, and the one that advances carries a mimic. Leaving
    // those out counts a screw once, and the SDF has one link fewer for each.
    const screws = sdf.model.joints.filter(({ source, mimic }) => source?.kind === "screw" && !mimic).length;
    expect(linksIn(sdf.text)).toHaveLength(sdf.model.links.length - screws);
  });
});
