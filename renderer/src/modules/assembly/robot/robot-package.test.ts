/*
 * Checks when a package gets an SRDF and whether its mesh references lead to its own files. Both
 * tests build real packages from the same two boxes, once welded together and once joined so that
 * they can move.
 */
import { expect, it } from "vitest";

import { jointOf } from "#test/support/values/assemblies.ts";
import { robotOf } from "#test/support/values/robots.ts";
import { boxBody } from "#test/support/view/box-body.ts";

import { buildRobotPackage, type RobotPackageOptions } from "./robot-package.ts";

const BODIES = ["base", "a"].map((id) => boxBody(id, [0, 0, 0], [9, 9, 9]));
const STIFF = robotOf(BODIES, { joints: [jointOf("weld", "base", "a", { kind: "fixed" })] });
const TURNING = robotOf(BODIES, { joints: [jointOf("turn", "base", "a")] });

/**
 * The given options come last and so replace the defaults.
 */
const packageOf = (robot: typeof STIFF, options: Partial<RobotPackageOptions>) =>
  buildRobotPackage(robot, { format: "urdf", name: "r", meshFormat: "stl", ...options });

// In the last column undefined stands for no SRDF at all, and an empty list for one without
// errors. Asked for outright, the stiff robot gets a file that its validator rejects, which is
// reported and not thrown.
it.each([
  ["a stiff robot when asked to", STIFF, true, ["SRDF must define at least one planning group"]],
  ["no stiff robot by itself", STIFF, "ifMoving", undefined],
  ["a robot that moves", TURNING, "ifMoving", []],
  ["nothing when told not to", TURNING, false, undefined],
] as const)("describes to MoveIt %s", async (_, robot, srdf, errors) => {
  // The file and its verdict must appear together or not at all.
  const { files, validation } = await packageOf(robot, { srdf });
  expect(files.some(({ path }) => path === "r.srdf")).toBe(errors !== undefined);
  expect(validation.srdf?.errors.map(({ message }) => message)).toEqual(errors);
});

// The package name differs from the robot's "r", so a mix-up of the two would show in the path or
// the verdict.
it("finds its own meshes, also when they are named by their package", async () => {
  const { text, validation } = await packageOf(TURNING, {
    meshUri: "package",
    packageName: "my_arm",
    meshFormat: "dae",
  });
  expect(text).toContain('filename="package://my_arm/meshes/a.dae"');
  expect(validation.urdf).toEqual({ ok: true, errors: [], warnings: [] });
});
