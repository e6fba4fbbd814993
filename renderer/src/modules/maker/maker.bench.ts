/*
 * Times two costs of threads on real evaluated models: finding the crest of a modelled thread,
 * measured against meshing the same rod, and building the overlay lines for many cosmetic threads.
 * Both also check the results, so that a fast but wrong answer fails.
 */
import { expect, it } from "vitest";

import { threadEntry } from "#foundation/model/crests/thread-entry.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { reuseBodies } from "#foundation/model/evaluation/reuse-bodies.ts";
import { timeOf } from "#test/support/bench/measure.ts";
import { report } from "#test/support/bench/report.ts";
import { reportAgainstYardstick } from "#test/support/bench/yardstick.ts";
import { stepOf } from "#test/support/kernel/growing-model.ts";
import { blockStep, primitiveStep, showModel, type ShownModel } from "#test/support/kernel/shown-model.ts";

import { findThreadCrest } from "./screw-on/find-crest.ts";
import { cosmeticThreadBatches } from "./thread/overlay.ts";

/**
 * A radius of 3 gives the 6 mm that the M6 thread below needs.
 */
const rod = (id: string, x = 0) => primitiveStep(id, "cylinder", { radius: 3, height: 20, center: [x, 0, 0] });

/**
 * The step refers to a face of the evaluated rod, so the rod has to be shown before its thread can
 * be built.
 */
function threadOn(model: ShownModel, id: string, modelled: boolean) {
  const face = model.face(id, model.body(id).faces.find(({ surface }) => surface === "cylinder")?.key ?? "");
  return stepOf("thread", `${id}-thread`, {
    face,
    family: "metric",
    size: "M6",
    length: { kind: "full" },
    fit: "normal",
    modelled,
  });
}

const crestOf = (result: EvaluationResult) => findThreadCrest(result, { bodyId: "body:rod" });

// At a limit of 0.05, meshing that takes 40 ms leaves 2 ms for the crest.
it("finds crest and span of an M6 × 20 rod in a twentieth of the time of meshing it, and only once", async () => {
  const plain = await showModel(rod("rod"));
  const threaded = await plain.with(threadOn(plain, "rod", true));
  const ours = timeOf(() => {
    const crest = crestOf(threaded.result);
    expect(crest && threadEntry(crest).length).toBeCloseTo(20, 0);
  });
  report({
    what: "crest and span",
    ours,
    reference: threaded.result.stats.tessellateMs,
    referenceIs: "meshing the rod",
    limit: 0.05,
  });
  // An edit elsewhere leaves the rod as it was. Since toBe compares identity, the crest has to be
  // the very object found before, not an equal one computed anew.
  const edited = await threaded.with(blockStep("other", [9, 9, 9], [19, 19, 19]));
  // As the store takes over every result.
  expect(crestOf(reuseBodies(edited.result, threaded.result))).toBe(crestOf(threaded.result));
});

it("rebuilds the lines of 200 cosmetic threads within a frame", async () => {
  const ids = Array.from({ length: 200 }, (_, index) => `rod${index}`);
  // With 10 between the axes and a diameter of 6, neighbouring rods stay 4 apart and remain
  // separate bodies.
  const rods = await showModel(...ids.map((id, index) => rod(id, 10 * index)));
  const { steps, result } = await rods.with(...ids.map((id) => threadOn(rods, id, false)));
  // All 200 threads are expected in a single batch.
  const times = Array.from({ length: 9 }, () =>
    timeOf(() => expect(cosmeticThreadBatches(steps, result)).toHaveLength(1)),
  );
  // The fifth of nine sorted times is the median, so a few slow runs don't decide the outcome. 16
  // ms is about one frame at 60 Hz.
  reportAgainstYardstick("the lines of 200 cosmetic threads", times.toSorted((a, b) => a - b)[4] ?? Infinity, 16);
});
