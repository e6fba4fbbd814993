/*
 * Cuts a groove through a small rounding, blends more edges, and expects a fillet along the
 * groove's side to fail with an ordinary error.
 */
import { expect, it } from "vitest";

import { filletOrChamferWithHistory } from "#kernel/operations/fillet-chamfer.ts";
import { blended, make } from "#test/support/kernel/edited-part.ts";
import { emptyModel } from "#test/support/kernel/kernel-context.ts";

import { pointToShapeDistance } from "../geometry/shape-distance.ts";
import { edgesOf } from "../shapes.ts";

it("gives up a fillet that breaks off at a smaller one, in place of going on for minutes", () => {
  const { oc } = emptyModel().context;
  const foot = blended("fillet", make.box([20, 25, 10]), 0.4, [10, 0, 0]);
  const grooved = make.cut(foot, make.cylinder(1.6, 25, [10, 0, -0.6], [0, 1, 0]));
  const solid = blended("fillet", grooved, 1, [2, 25, 0], [10, 25, 1], [18, 25, 0]);
  // The groove's circle has its centre 0.6 below z = 0, which it crosses at sqrt(2.56 - 0.36),
  // about 1.483, from x = 10: the edge wanted passes through x = 11.483.
  const sideOfGroove = edgesOf(oc, solid).filter(
    (edge) => pointToShapeDistance(oc, [10 + Math.sqrt(1.6 ** 2 - 0.6 ** 2), 12, 0], edge) < 1e-6,
  );
  expect(() => filletOrChamferWithHistory(oc, "fillet", solid, sideOfGroove, 0.6)).toThrow("Fillet could not be built");
});
