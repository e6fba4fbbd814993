/*
 * Times the export mesh of a plate full of holes against the library's own extractor on the same
 * shape and tolerance, and reports both medians with a limit on their ratio and an aim in
 * milliseconds.
 */
import { it } from "vitest";

import { withArena } from "#kernel/library/arena.ts";
import { measure } from "#test/support/bench/measure.ts";
import { report } from "#test/support/bench/report.ts";
import { openBodyWorkshop } from "#test/support/kernel/kernel-bodies.ts";
import { solidMaker } from "#test/support/kernel/kernel-solids.ts";

import { meshTolerance, TESSELLATION_QUALITY } from "./mesh-tolerance.ts";

it("meshes a plate with 225 holes in 0.7 s, far sooner than the library by itself", async () => {
  const { oc, measures, results, body } = await openBodyWorkshop();
  const solids = solidMaker(oc);
  // Fifteen rows of fifteen, 6 apart with a radius of 2, so 2 of material stays between
  // neighbours. From z = −1 to 6 they pass right through the plate of 5.
  const holes = Array.from({ length: 225 }, (_, index) =>
    solids.cylinder(2, 7, [6 * (index % 15) + 5, 6 * Math.floor(index / 15) + 5, -1]),
  );
  const plate = body("plate", solids.cut(solids.box([95, 95, 5]), ...holes));
  const tolerance = meshTolerance(measures.diagonalOf(plate.shape), TESSELLATION_QUALITY.final);

  const ours = measure(() => results.exportMesh(plate, tolerance), 5);
  const bare = measure(
    () => withArena(() => oc.ReplicadMeshExtractor.extract(plate.shape, tolerance.linear, tolerance.angular, false)),
    1,
  );
  report({
    what: "225 holes meshed",
    ours: ours.median,
    reference: bare.median,
    referenceIs: "the library's mesher",
    limit: 0.33,
    aim: 700,
  });
});
