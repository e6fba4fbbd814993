import { readFileSync } from "node:fs";
import { expect, it } from "vitest";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { parseProjectFile } from "#foundation/model/project-file/read-project.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { timeOfJob } from "#test/support/bench/in-turns.ts";
import { report } from "#test/support/bench/report.ts";
import { reportAgainstYardstick } from "#test/support/bench/yardstick.ts";
import { stepOf } from "#test/support/kernel/growing-model.ts";
import { context, isUpright, make, model, rounded, shell } from "#test/support/kernel/hollowed-solids.ts";
import { addBlock } from "#test/support/kernel/kernel-context.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { faceRef } from "#test/support/kernel/solid-steps.ts";

import { requireSoundWalls } from "./checks/require-sound-walls.ts";

const block = make.box([100, 60, 30]);
const drilled = (solid: TopoDS_Shape) =>
  make.cut(solid, ...[8, 92].flatMap((x) => [8, 52].map((y) => make.cylinder(1.5, 30, [x, y, 0]))));

it.each([
  ["a rounded box", () => rounded(block, 5, () => true)],
  ["a case with screw holes", () => drilled(rounded(block, 5, isUpright))],
])("checks the walls of %s in a quarter of the time of its hollowing", async (name, makeSolid) => {
  const best = { whole: Infinity, check: Infinity };
  for (let run = 0; run < 8; run += 1) {
    const solid = { ...addBlock(model, makeSolid()) };
    const openFaces = new Set([solid.faces.findIndex(({ key }) => key === "top")]);
    // oxlint-disable no-await-in-loop -- timed one after the other
    let walls = solid;
    best.whole = Math.min(best.whole, await timeOfJob(async () => (walls = await shell(solid.shape))));
    const check = () =>
      requireSoundWalls(context, { solid, openFaces, thicknesses: new Map() }, walls, { thickness: 2, outward: false });
    best.check = Math.min(best.check, await timeOfJob(check));
  }
  report({
    what: `checking the walls of ${name}`,
    ours: best.check,
    reference: best.whole,
    referenceIs: "the whole hollowing",
    limit: 0.25,
  });
});

it("refuses a shell that can't be made before anyone gives up", async () => {
  registerDocumentModel();
  const { features } = parseProjectFile(readFileSync("examples/gearbox-cover.orvk", "utf8"));
  const session = await openKernelSession();
  const cover = await session.evaluate(features);
  const bodyId = cover.bodies[0]?.id ?? "";
  // Its walls are 3 mm thick.
  const faces = [faceRef(cover, bodyId, "feature-extrude-2:end:0")];
  const steps = [...features, stepOf("shell", "walls", { bodyId, faces, thickness: 4 })];
  const start = performance.now();
  const { errors } = await session.evaluate(steps);
  reportAgainstYardstick("refusing walls of 4 mm in the gearbox cover", performance.now() - start, 20_000);
  expect(errors.walls).toContain("does not fit in this body");
});
