/** Files from other CAD systems come in as another importer reads them, and leave as they came. */
import { readFileSync } from "node:fs";
import { describe, expect, it } from "vitest";

import { vecAdd, vecLength, vecScale, vecSub } from "#foundation/basics/math/vec3.ts";

import { MODEL_OPERATIONS } from "../renderer/src/app/model-operations.ts";

import { lacksJudge } from "./support/judges/judges.mjs";
import { judgedParts } from "./support/judges/outside-importer.ts";
import { REAL_FILES } from "./support/judges/real-files.ts";
import { importOf } from "./support/kernel/import-steps.ts";
import { openKernelSession } from "./support/kernel/kernel-session.ts";

/**
 * Both tests of each file share this session.
 */
const kernel = await openKernelSession({ operations: MODEL_OPERATIONS });

describe.each<[keyof typeof REAL_FILES, string]>([
  ["importer", "cax-if/as1-tu-203.stp"],
  ["importer", "cax-if/dm1-id-214.stp"],
  ["importer", "cax-if/dm1-pe-214.stp"],
  ["importer", "cube-units/cube-in.step"],
  ["importer", "cube-10x10mm/Cube 10x10.igs"],
  ["freecad-common", "RLF_12545.stp"],
  ["occt-misc", "step/screw.step"],
])("%s: %s", { timeout: 120_000 }, (source, name) => {
  const path = `${REAL_FILES[source]}/${name}`;
  // Files under "importer" don't depend on an installed package, so they are never skipped.
  const isMissing = source !== "importer" && lacksJudge(source);

  it.skipIf(isMissing)("has each part in its place, with its volume", async () => {
    const step = importOf(path);
    const { bodies, errors, warnings } = await kernel.evaluate([step]);
    const judged = judgedParts(readFileSync(path), step.format ?? "step");
    // A part is unmatched when no body has both its middle and its volume. The middle may be off
    // by 1% of the diagonal of the body's box, and the volume by 1%.
    const unmatched = judged.filter(({ volume, middle }) =>
      bodies.every(({ min, max, volume: exact }) => {
        const away = vecLength(vecSub(vecScale(vecAdd(min, max), 0.5), middle));
        return away > 0.01 * vecLength(vecSub(max, min)) || Math.abs(volume / exact - 1) > 0.01;
      }),
    );
    // Comparing everything at once shows in one failure whether parts are missing, misplaced or
    // came with warnings. The count also catches bodies that the other importer doesn't have.
    expect([errors, warnings, bodies.length, unmatched]).toEqual([{}, {}, judged.length, []]);
  });

  it.skipIf(isMissing).each(["step", "faces", "brep"] as const)("keeps its volumes through %s", async (mode) => {
    const steps = [importOf(path)];
    // Sorted, because the bodies may come back from the file in another order.
    const volumesOf = async (features: typeof steps) =>
      (await kernel.evaluate(features, { quality: "preview" })).bodies
        .map(({ volume }) => volume)
        .toSorted((a, b) => a - b);
    const before = await volumesOf(steps);
    // STEP has one way out, while IGES is written in two modes, as faces or as brep.
    const file = await (mode === "step" ? kernel.exportStep(steps) : kernel.exportIges(steps, undefined, { mode }));
    const after = await volumesOf([importOf(mode === "step" ? "again.step" : "again.igs", file)]);
    // A lost body makes the list shorter, and an extra one is divided by 0, so neither goes
    // unnoticed. The volumes may differ by only 0.00005 of their size, far less than against the
    // other importer.
    expect(after.map((volume, index) => volume / (before[index] ?? 0))).toEqual(before.map(() => expect.closeTo(1, 4)));
  });
});
