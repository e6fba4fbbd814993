/*
 * Builds a plate with a row of three holes, repeats the row round a centre or by mirroring, and
 * then changes the counts. `openPlate` sets up the model and returns two helpers: `bevel` puts a
 * chamfer on chosen hole edges, and `countsWith` edits a pattern and reports where holes and
 * chamfers are. The bevels must be added before the first count changes, since they pick their
 * edges by the places of that moment.
 */
import { expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { edgeRefAt } from "#foundation/model/evaluation/find-topology.ts";
import { stepOf } from "#test/support/kernel/growing-model.ts";
import { circles, extrudeStep, rectangle, sketchStep, together } from "#test/support/kernel/solid-steps.ts";
import { sketchingAgent } from "#test/support/sketch/sketching-agent.ts";
import type { WrittenSketch } from "#test/support/sketch/written-sketch.ts";

/**
 * Mirror axes through the origin; as construction lines they leave the regions that are cut to the
 * circles.
 */
const axes: WrittenSketch = {
  points: { left: [-50, 0], right: [50, 0], low: [0, -50], high: [0, 50] },
  curves: {
    level: { kind: "line", a: "left", b: "right", construction: true },
    upright: { kind: "line", a: "low", b: "high", construction: true },
  },
};

/** A plate with three holes in a row, and what else the calls make of these. */
async function openPlate(hole: readonly [x: number, y: number], ...calls: readonly (readonly [string, object])[]) {
  const { state, call } = await sketchingAgent([
    sketchStep("ground", rectangle([-60, -60], 120, 120)),
    extrudeStep("plate", "ground"),
    sketchStep("s", together(circles([...hole, 2]), axes)),
  ]);
  // Makes `pat1`, so a hole at x = 12 gets copies at 20 and 28.
  await call("sketch.pattern", { ids: ["circle0"], count: 3, direction: [1, 0], spacing: 8 });
  for (const [method, params] of calls) {
    // oxlint-disable-next-line no-await-in-loop -- each goes on with what the one before made
    await call(method, params);
  }
  state().addFeature(extrudeStep("holes", "s", { operation: "cut", targetBodyId: "body:plate" }));
  await state().whenSettled();
  // Picks edges that the cut shares with the given face of the plate. The references are made from
  // the evaluation as it is now, and later edits have to find them again.
  const bevel = async (id: string, face: string, isChosen: (midpoint: Vec3) => boolean) => {
    const { evaluation } = state();
    const edges = evaluation.bodies.flatMap((body) =>
      body.edges.flatMap(({ key, midpoint }) =>
        key.includes(face) && key.includes("holes") && isChosen(midpoint)
          ? edgeRefAt(evaluation, "body:plate", key, "exact")
          : [],
      ),
    );
    state().addFeature(stepOf("chamfer", id, { edges, mode: "equal", distance: 0.5 }));
    await state().whenSettled();
  };
  const countsWith = async (patternId: string, count: number) => {
    await call("sketch.editPattern", { patternId, count });
    const { bodies, errors, warnings } = state().evaluation;
    const faces = bodies.flatMap((body) => body.faces);
    // A round wall has its centroid on the axis of its hole, so the rounded centroid names the
    // hole that a face belongs to.
    const placesOf = (step: string) =>
      faces.flatMap(({ key, centroid: [x, y] }) =>
        key.startsWith(`${step}:`) ? [`${Math.round(x)},${Math.round(y)}`] : [],
      );
    expect(errors).toEqual({});
    const [holes, all] = [placesOf("holes").length, placesOf("all").length];
    // "one" is left out on purpose: its hole disappears at count 2, so a warning there is no
    // failure.
    expect(warnings["all"] ?? warnings["left"]).toBeUndefined();
    return { holes, all, left: placesOf("left").toSorted(), one: placesOf("one") };
  };
  return { bevel, countsWith };
}

/**
 * The drawn hole and the two copies from `pat1`; the next pattern thus has copies among its
 * sources.
 */
const ROW = ["circle0", "c1", "c2"];

it("repeats whole rows round a centre when these get another count, with what stands on all or on some", async () => {
  const { bevel, countsWith } = await openPlate([12, 0], ["sketch.pattern", { ids: ROW, mode: "circular", count: 4 }]);
  await bevel("all", "plate:end", () => true);
  // Takes the holes at -12, -20 and -28, a whole row, so it must grow and shrink with the row.
  await bevel("left", "plate:start", ([x, y]) => x < -10 && Math.abs(y) < 5);
  // Takes just the hole at 0,28, the third in its row.
  await bevel("one", "plate:start", ([, y]) => y > 25);
  const left = ["-12,0", "-20,0", "-28,0", "-36,0", "-44,0"];
  // Five holes in four rows make 20. The single bevel does not spread to the new holes.
  expect(await countsWith("pat1", 5)).toEqual({ holes: 20, all: 20, left, one: ["0,28"] });
  expect(await countsWith("pat1", 2)).toEqual({ holes: 8, all: 8, left: left.slice(0, 2), one: [] });
  expect(await countsWith("pat2", 8)).toMatchObject({ holes: 16, all: 16 });
  expect(await countsWith("pat2", 4)).toMatchObject({ holes: 8, all: 8 });
  // The third hole is back, and its bevel with it, though it had nothing to stand on at count 2.
  expect(await countsWith("pat1", 3)).toEqual({ holes: 12, all: 12, left: left.slice(0, 3), one: ["0,28"] });
});

it("mirrors the whole row when it gets another count, with what stands on all or on some", async () => {
  // The first mirror makes `c3` to `c5` at negative x, and the second mirrors all six, which gives
  // four rows.
  const { bevel, countsWith } = await openPlate(
    [12, 9],
    ["sketch.mirror", { ids: ROW, axis: "upright" }],
    ["sketch.mirror", { ids: [...ROW, "c3", "c4", "c5"], axis: "level" }],
  );
  await bevel("all", "plate:end", () => true);
  await bevel("left", "plate:start", ([x, y]) => x < 0 && y > 0);
  // Just the hole at -28,-9, the third one in a row that was mirrored twice.
  await bevel("one", "plate:start", ([x, y]) => x < -25 && y < 0);
  const left = ["-12,9", "-20,9", "-28,9", "-36,9", "-44,9"];
  expect(await countsWith("pat1", 5)).toEqual({ holes: 20, all: 20, left, one: ["-28,-9"] });
  expect(await countsWith("pat1", 2)).toEqual({ holes: 8, all: 8, left: left.slice(0, 2), one: [] });
  expect(await countsWith("pat1", 3)).toEqual({ holes: 12, all: 12, left: left.slice(0, 3), one: ["-28,-9"] });
});
