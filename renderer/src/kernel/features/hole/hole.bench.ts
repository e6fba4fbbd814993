/*
 * Times 200 holes drilled by the Hole feature against one bare boolean with tools of the same
 * section, once simple and once counterbored. Both sides start from the same undrilled plate, and
 * each run has its own arena; the report gets both medians and the limit for their ratio.
 */
import { expect, it } from "vitest";

import { withArena } from "#kernel/library/arena.ts";
import { polygonFace, turnOf } from "#kernel/operations/solids/prisms-and-turns.ts";
import { compare } from "#test/support/bench/measure.ts";
import { report } from "#test/support/bench/report.ts";
import { GrowingModel, stepOf } from "#test/support/kernel/growing-model.ts";
import { solidMaker } from "#test/support/kernel/kernel-solids.ts";
import { extrudeStep, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";

const places = Array.from({ length: 200 }, (_, index) => ({
  kind: "point",
  u: 10 + 10 * (index % 20),
  v: 10 + 10 * Math.floor(index / 20),
}));

it.each([
  [
    "simple",
    [
      [2, 5.2],
      [2, -1],
    ],
  ],
  [
    "counterbore",
    [
      [3.5, 5.2],
      [3.5, 3],
      [2, 3],
      [2, -1],
    ],
  ],
] as const)("drills 200 holes (%s) in at most 1.5 times one boolean of the same tools", (holeType, wall) => {
  const model = new GrowingModel(
    sketchStep("outline", rectangle([0, 0], 210, 110)),
    extrudeStep("plate", "outline", { distance: 5 }),
  );
  const { oc } = model.context;
  const plate = { ...model.body("plate") };
  const sizes = { holeType, diameter: 4, counterboreDiameter: 7, counterboreDepth: 2, extent: { kind: "through" } };
  const step = stepOf("hole", "h", { face: model.face("plate", "plate:end"), placements: places, ...sizes });
  const section = [[0, 5.2], ...wall, [0, -1]] as const;
  const tools = places.map(({ u, v }) =>
    turnOf(
      oc,
      polygonFace(
        oc,
        section.map(([radius, z]) => [u + radius, v, z]),
      ),
      [u, v, 0],
      [0, 0, 1],
    ),
  );

  const [ours, bare] = compare(
    () =>
      withArena(() => {
        // Adding the step changes the plate in place, so each run first puts back the shape and
        // faces copied at the start; otherwise later runs would drill a plate that already has its
        // holes.
        Object.assign(model.body("plate"), plate);
        return model.add(step);
      }),
    () => withArena(() => solidMaker(oc).cut(plate.shape, ...tools)),
    5,
  );
  // Six faces of the plate, and one for each stretch of wall in each hole: 206 for the simple
  // section, 606 for the counterbored one.
  expect(model.body("plate").faces).toHaveLength(6 + 200 * (wall.length - 1));
  report({
    what: `200 holes (${holeType})`,
    ours: ours.median,
    reference: bare.median,
    referenceIs: "one boolean of the same tools",
    limit: 1.5,
  });
});
