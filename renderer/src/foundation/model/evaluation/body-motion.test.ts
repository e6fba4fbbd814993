/*
 * Runs real modelling steps in a kernel session and checks that bodyMotion recovers how a body
 * moved between two evaluations. Each test evaluates the model without and with a change, then
 * compares where chosen points are carried. The cases are a symmetric shape, renumbered faces, and
 * a change of size together with a turn.
 */
import { expect, it } from "vitest";

import { vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { stepOf } from "#test/support/kernel/growing-model.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { circles, extrudeStep, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { near } from "#test/support/values/near.ts";

import { registerDocumentModel } from "../document-model.ts";
import type { FeatureRecord } from "../document/project-document.ts";

import { bodyMotion } from "./body-motion.ts";

it("tells a plain pin that was turned over from its mirror image", async () => {
  registerDocumentModel();
  const session = await openKernelSession();
  const pin = [sketchStep("circle", circles([0, 0, 2])), extrudeStep("pin", "circle", { distance: 10 })];
  const bodyId = "body:pin";
  const mirrorAt = (plane: string) =>
    stepOf("mirror", "x", { bodyIds: [bodyId], plane: { kind: "plane", plane, offset: 0 }, keepOriginal: false });
  const turn = stepOf("transform", "x", { bodyId, dx: 0, dy: 0, dz: 0, rx: 180, ry: 0, rz: 0, pivot: [0, 0, 0] });
  // Evaluates the whole history again from the pin on, so each step acts on the original pin and
  // not on the result of the one before.
  const bodyAfter = async (...steps: readonly FeatureRecord[]) =>
    (await session.evaluate([...pin, ...steps])).bodies[0];
  const before = await bodyAfter();
  const motions = [];
  for (const step of [mirrorAt("XY"), mirrorAt("XZ"), mirrorAt("YZ"), turn]) {
    // oxlint-disable-next-line no-await-in-loop -- the session takes one after the other
    const after = await bodyAfter(step);
    // Stays undefined when a body is missing, so the comparison at the end fails instead of this
    // line throwing.
    const motion = before && after && bodyMotion(before, after);
    const corner: Vec3 = [1, 1, 1];
    // Subtracting the carried zero point removes any shift and leaves only the turning or
    // mirroring of the corner.
    motions.push([motion?.isMirrored, motion && vecSub(motion.carry(corner), motion.carry([0, 0, 0]))]);
  }
  // Each mirror flips the sign of one coordinate. The half turn about x flips two, y and z, which
  // no single one of these mirrors does.
  expect(motions).toEqual([
    [true, near([1, 1, -1], 3)],
    [true, near([1, -1, 1], 3)],
    [true, near([-1, 1, 1], 3)],
    [false, near([1, -1, -1], 3)],
  ]);
});

it("follows a screw, whose faces are numbered anew when it is turned", async () => {
  registerDocumentModel();
  const session = await openKernelSession();
  const plane = { kind: "plane", plane: "XY", offset: 0 };
  const placed = { plane, center: [5, 0, 0], rotation: 0, operation: "new", thread: "cosmetic" };
  const screw = stepOf("fastener", "screw", { ...placed, part: "screw", size: "M5", length: 16 });
  const turn = { bodyId: "body:screw", dx: 0, dy: 0, dz: 0, rx: 90, ry: 0, rz: 0, pivot: [0, 0, 0] };
  const [before] = (await session.evaluate([screw])).bodies;
  const [after] = (await session.evaluate([screw, stepOf("transform", "turn", turn)])).bodies;
  const motion = before && after && bodyMotion(before, after);
  // A quarter turn about x takes (x, y, z) to (x, -z, y), so (1, 2, 3) goes to (1, -3, 2). The
  // pivot is the zero point and nothing is shifted, so the carried point can be compared directly.
  expect(motion?.carry([1, 2, 3])).toEqual(near([1, -3, 2], 3));
});

it("follows a part that was turned and got another size in one step", async () => {
  registerDocumentModel();
  const session = await openKernelSession();
  const partOf = async (distance: number, rz: number) => {
    const turn = { bodyId: "body:box", dx: 0, dy: 0, dz: 0, rx: 0, ry: 0, rz, pivot: [0, 0, 0] };
    const box = [sketchStep("outline", rectangle([0, 0], 20, 10)), extrudeStep("box", "outline", { distance })];
    return (await session.evaluate([...box, stepOf("transform", "turn", turn)])).bodies[0];
  };
  // The height grows from 10 to 25 in the same evaluation that adds the quarter turn about z.
  const [before, after] = [await partOf(10, 0), await partOf(25, 90)];
  const motion = before && after && bodyMotion(before, after);
  // The turn takes (x, y) to (-y, x), so (1, 2) becomes (-2, 1). The 3 stays 3 and isn't stretched
  // by 2.5: the motion is rigid even though the size changed.
  expect(motion && vecSub(motion.carry([1, 2, 3]), motion.carry([0, 0, 0]))).toEqual(near([-2, 1, 3], 3));
});
