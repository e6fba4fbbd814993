/*
 * Times a feature that cuts 100 holes into a plate against a bare boolean on equal solids, and
 * reports the medians with a limit of 1.2. The plate is built once, outside the timed code, and
 * put back before each cut.
 */
import { expect, it } from "vitest";

import { withArena } from "#kernel/library/arena.ts";
import { evaluateFeature } from "#kernel/rebuild/evaluate-feature.ts";
import { compare } from "#test/support/bench/measure.ts";
import { report } from "#test/support/bench/report.ts";
import { emptyModel } from "#test/support/kernel/kernel-context.ts";
import { solidMaker } from "#test/support/kernel/kernel-solids.ts";
import { circles, extrudeStep, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";

/**
 * Index 23 gives a hole of radius 3 at (40, 30). Neighbours stay 4 apart, so no two holes merge.
 */
const holes = Array.from(
  { length: 100 },
  (_, index) => [10 + 10 * (index % 10), 10 + 10 * Math.floor(index / 10), 3] as const,
);

it("cuts 100 holes into a plate in at most 1.2 times the time of the library's own boolean", () => {
  const { state, context } = emptyModel();
  const { box, cylinder, cut } = solidMaker(context.oc);
  for (const step of [
    sketchStep("outline", rectangle([0, 0], 110, 110)),
    extrudeStep("plate", "outline", { distance: 5 }),
    sketchStep("discs", circles(...holes)),
  ]) {
    void evaluateFeature(step, state, context);
  }
  const plate = { ...state.bodies.get("body:plate") };
  const step = extrudeStep("holes", "discs", { operation: "cut", distance: 5 });

  const [ours, bare] = compare(
    () =>
      withArena(() => {
        // The cut changes the plate's record, so without this the next run would cut a plate that
        // already has its holes.
        Object.assign(state.bodies.get("body:plate") ?? {}, plate);
        return evaluateFeature(step, state, context);
      }),
    () => withArena(() => cut(box([110, 110, 5]), ...holes.map(([x, y, radius]) => cylinder(radius, 5, [x, y, 0])))),
    7,
  );
  // Six faces of the plate and one wall for each of the 100 holes.
  expect(state.bodies.get("body:plate")?.faces).toHaveLength(106);
  report({
    what: "100 holes cut",
    ours: ours.median,
    reference: bare.median,
    referenceIs: "the library's boolean",
    limit: 1.2,
  });
});
