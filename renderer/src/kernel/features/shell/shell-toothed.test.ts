/*
 * Runs shell steps on gears and nuts through whole evaluations. The first test bounds the volume
 * of the walls from both sides by the areas of their faces, which it tells apart by their keys;
 * the second looks only at the error that the shell step leaves behind.
 */
import { expect, it } from "vitest";

import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { stepOf } from "#test/support/kernel/growing-model.ts";
import { noRoom } from "#test/support/kernel/hollowed-solids.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { partStep } from "#test/support/kernel/maker-steps.ts";
import { showModel } from "#test/support/kernel/shown-model.ts";

it("fits walls into the teeth of a gear, whose flanks meet behind the tips", async () => {
  const gear = await showModel(partStep("gear"));
  const fields = { bodyId: "body:p", faces: [gear.face("p", "p:top")], thickness: 0.8 };
  const { faces, volume } = (await gear.with(stepOf("shell", "s", fields))).body("p");
  const areaOf = (side: RegExp) => faces.reduce((sum, { key, area }) => sum + (side.test(key) ? area : 0), 0);
  // Walls hold their thickness times the mean of the areas of their two sides, or a little less in hollows.
  expect(volume).toBeGreaterThan(0.8 * areaOf(/^s:inner:/u));
  // The top is left out because it is the opening: what remains of it is only the rim of the
  // walls, not one of their two sides.
  expect(volume).toBeLessThan(0.8 * areaOf(/^p:(?!top)/u));
});

it("refuses at once a modelled thread and walls too thick for a gear, where the library would search for minutes", async () => {
  const kernel = await openKernelSession();
  /** Opened at its highest flat face. */
  const errorOf = async (part: FeatureRecord, thickness: number) => {
    const [body] = (await kernel.evaluate([part])).bodies;
    const top = body?.faces
      .toSorted((a, b) => b.centroid[2] - a.centroid[2])
      .find(({ surface }) => surface === "plane");
    if (!body || !top) throw new Error("No part");
    const faces = [{ bodyId: body.id, key: top.key, signature: { ...top, adjacentFaces: 0 } }];
    const hollow = stepOf("shell", "s", { bodyId: body.id, faces, thickness });
    // Undefined when the step leaves no error, as errors are looked up by its id.
    return (await kernel.evaluate([part, hollow])).errors["s"];
  };
  const nut = { part: "nut", size: "M8" };
  expect(await errorOf(partStep("fastener", { ...nut, thread: "modelled" }), 0.5)).toMatch(
    /^Shell failed: walls can't follow a modelled thread/u,
  );
  // No error or another one will do here, as a missing error becomes an empty text: only the
  // refusal for threads is ruled out.
  expect((await errorOf(partStep("fastener", { ...nut, thread: "cosmetic" }), 0.5)) ?? "").not.toMatch(/thread/u);
  expect(await errorOf(partStep("gear"), 12)).toBe(noRoom(12));
});
