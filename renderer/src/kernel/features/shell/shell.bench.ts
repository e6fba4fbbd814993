/*
 * Times hollowings and refusals against limits, on solids built here and on a project read from
 * disk. The check of finished walls is measured as a share of the whole hollowing, the other cases
 * against a yardstick. Helpers build the drilled blocks, lofts and boat frames; both kinds of loft
 * go through loftOf, which takes its outlines from the faces of thin plates that look down.
 */
import { readFileSync } from "node:fs";
import { expect, it } from "vitest";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { parseProjectFile } from "#foundation/model/project-file/read-project.ts";
import { faceMidNormal } from "#kernel/library/geometry/face-geometry.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { outerWireOnly } from "#kernel/operations/pieces/closed-solid.ts";
import { timeOfJob } from "#test/support/bench/in-turns.ts";
import { report } from "#test/support/bench/report.ts";
import { reportAgainstYardstick } from "#test/support/bench/yardstick.ts";
import { stepOf } from "#test/support/kernel/growing-model.ts";
import {
  context,
  isAtBottom,
  isUpright,
  make,
  model,
  rounded,
  shell,
  state,
} from "#test/support/kernel/hollowed-solids.ts";
import { addBlock } from "#test/support/kernel/kernel-context.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { faceRef } from "#test/support/kernel/solid-steps.ts";

import { loftThrough } from "../loft/loft-through.ts";

import { requireSoundWalls } from "./checks/require-sound-walls.ts";
import { shellWithOpenings } from "./openings/shell-with-openings.ts";

const block = make.box([100, 60, 30]);
const drilled = (solid: TopoDS_Shape) =>
  make.cut(solid, ...[8, 92].flatMap((x) => [8, 52].map((y) => make.cylinder(1.5, 30, [x, y, 0]))));

it.each([
  ["a rounded box", () => rounded(block, 5, () => true)],
  ["a case with screw holes", () => drilled(rounded(block, 5, isUpright))],
])("checks the walls of %s in a quarter of the time of its hollowing", async (name, makeSolid) => {
  // The shortest of eight runs counts for each, as other work on the machine lengthens single
  // runs.
  const best = { whole: Infinity, check: Infinity };
  for (let run = 0; run < 8; run += 1) {
    const solid = { ...addBlock(model, makeSolid()) };
    const openFaces = new Set([solid.faces.findIndex(({ key }) => key === "top")]);
    const request = { solid, openFaces, thicknesses: new Map() };
    const options = { featureId: "s", thickness: 2, outward: false };
    // oxlint-disable no-await-in-loop -- timed one after the other
    best.whole = Math.min(best.whole, await timeOfJob(() => shell(solid.shape)));
    // As in the step, the walls have the very faces of the solid that stay as they were.
    const walls = await shellWithOpenings({ context, state, body: solid, request, options });
    best.check = Math.min(best.check, await timeOfJob(() => requireSoundWalls(context, request, walls, options)));
  }
  // If the whole hollowing takes 200 ms, the check may take up to 50.
  report({
    what: `checking the walls of ${name}`,
    ours: best.check,
    reference: best.whole,
    referenceIs: "the whole hollowing",
    limit: 0.25,
  });
});

/**
 * Centred on the z axis with its underside at the given height, as loftOf takes the outline from
 * there.
 */
const softPlate = (width: number, depth: number, height: number) =>
  rounded(make.box([width, depth, 1], [-width / 2, -depth / 2, height]), 8, isUpright);

/** Through the undersides of the plates. */
function loftOf(...plates: readonly TopoDS_Shape[]): TopoDS_Shape {
  // Of a plate's faces only the underside looks down this steeply, so each plate gives one
  // outline, in the order of the arguments.
  const outlines = plates.flatMap((plate) =>
    context.topologyOf(plate).faces.filter((face) => faceMidNormal(context.oc, face).normal[2] < -0.9),
  );
  const wires = outlines.map((face) => outerWireOnly(context.oc, face));
  return loftThrough(context, wires, { isMatched: false }).shape;
}

it.each([
  ["thinner than its foot is round", 3, 2],
  ["thicker than that", 2, 3],
])("hollows a loft with round corners to walls %s", async (name, foot, thickness) => {
  // Inside, a foot rounded by 3 keeps a radius of 1 behind walls of 2, while one rounded by 2 has
  // nothing left behind walls of 3.
  const loft = rounded(loftOf(softPlate(50, 40, 0), softPlate(70, 60, 40)), foot, isAtBottom);
  const time = await timeOfJob(() => shell(loft, { thickness }));
  reportAgainstYardstick(`hollowing a loft to walls ${name}`, time, 5000);
});

it.each([
  ["hollowing the gearbox cover to 2.9 mm", 2.9, /^$/],
  // Its walls are 3 mm thick.
  ["refusing walls of 3 mm in the gearbox cover", 3, /does not fit in this body/],
  ["refusing walls of 4 mm in the gearbox cover", 4, /does not fit in this body/],
])("ends before anyone gives up: %s", async (what, thickness, refusal) => {
  registerDocumentModel();
  const { features } = parseProjectFile(readFileSync("examples/gearbox-cover.orvk", "utf8"));
  const session = await openKernelSession();
  // Evaluated without the shell first, as that step needs the id of the body and a reference to
  // its face. This run stays out of the measured time.
  const cover = await session.evaluate(features);
  const bodyId = cover.bodies[0]?.id ?? "";
  const faces = [faceRef(cover, bodyId, "feature-extrude-2:end:0")];
  const steps = [...features, stepOf("shell", "walls", { bodyId, faces, thickness })];
  const start = performance.now();
  const { errors } = await session.evaluate(steps);
  reportAgainstYardstick(what, performance.now() - start, 20_000);
  // A missing error becomes an empty text, which of the three patterns only the one for success
  // matches.
  expect(errors.walls ?? "").toMatch(refusal);
});

/** Across a boat that lies on its side, with round chines. */
function frameOf(beam: number, keel: number, station: number): TopoDS_Shape {
  const half = beam / 2;
  const chine = 9;
  // With a beam of 32 and a keel of 2 the corners lie at (-16, 20), (-14.4, 9), (0, 2), (14.4, 9)
  // and (16, 20).
  const outline = [
    [-half, 20],
    [-0.9 * half, chine],
    [0, keel],
    [0.9 * half, chine],
    [half, 20],
  ] as const;
  // The matrix is written column by column, so the station near its end moves the plate along z.
  const plate = make.placed(make.prism(outline, 1), [1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, station, 1]);
  // Only the two chines have this y: the keel and the upper corners stay sharp.
  return rounded(plate, beam / 10, (edge) => isUpright(edge) && edge.midpoint[1] === chine);
}

it("refuses a boat whose walls it can't build before anyone gives up", async () => {
  const boat = loftOf(frameOf(32, 2, 0), frameOf(40, 0, 65), frameOf(8, 3, 130));
  // Processor time comes in microseconds, so 3,000,000 of them count as 3000 ms below.
  const start = process.cpuUsage();
  await expect(shell(boat, { open: ["back"], thickness: 1.44 })).rejects.toThrow("Shell failed");
  // A busy machine makes the yardstick longer, but not this.
  reportAgainstYardstick("refusing a boat", process.cpuUsage(start).user / 1000, 20_000);
});
