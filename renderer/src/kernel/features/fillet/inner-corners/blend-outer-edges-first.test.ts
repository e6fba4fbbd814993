/*
 * Blends edges round the floor of a groove in one step and checks the volume removed against
 * blending the outer edges first and the inner ones on the result. The groove's sides are upright
 * or lean inwards, depending on the case.
 */
import { expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { blendBlock, type BlendFields } from "#test/support/kernel/blend-block.ts";
import { blended, make } from "#test/support/kernel/edited-part.ts";
import { emptyModel } from "#test/support/kernel/kernel-context.ts";

/** A block of 50 by 30 and 20 high with a groove from front to back, 6 deep, 18 wide at its floor and narrower above. */
function grooved(lean: number) {
  const section = [
    [16, 14],
    [16 + lean, 20],
    [34 - lean, 20],
    [34, 14],
  ] as const;
  // The outline belongs into the plane of x and z.
  const groove = make.placed(make.prism(section, 30), [1, 0, 0, 0, 0, 0, 1, 0, 0, -1, 0, 0, 0, 30, 0, 1]);
  // The extrusion runs towards negative y, so the matrix shifts it by 30 to span the block from
  // front to back.
  return make.cut(make.box([50, 30, 20]), groove);
}

type Edge = readonly [key: string, point: Vec3];
/**
 * The points are the middles of the floor's edges. The floor reaches from x 16 to 34 whatever the
 * lean, so they hold for every case.
 */
const FRONT: Edge = ["front|top#2", [25, 0, 14]];
const BACK: Edge = ["back|top#2", [25, 30, 14]];
const RIGHT: Edge = ["left#2|top#2", [34, 15, 14]];
const LEFT: Edge = ["right#1|top#2", [16, 15, 14]];

it.each<[string, lean: number, outer: readonly Edge[], inner: readonly Edge[], BlendFields, size: number]>([
  ["a groove", 0, [FRONT], [RIGHT], { kind: "chamfer", distance: 1 }, 1],
  ["a dovetail", 2, [FRONT], [RIGHT], { kind: "chamfer", distance: 0.5 }, 0.5],
  ["a dovetail", 3, [FRONT, BACK], [LEFT, RIGHT], { kind: "fillet", radius: 1 }, 1],
])("blends edges round the floor of %s as if the outer ones had come first", async (...given) => {
  const [, lean, outer, inner, fields, size] = given;
  const keys = [...outer, ...inner].map(([key]) => key);
  const result = await blendBlock(() => grooved(lean), keys, fields);
  // Edges are picked by point here, since the first blend shortens the inner ones; their old
  // middles still lie on them.
  const inTurn = [outer, inner].reduce(
    (solid, edges) => blended(fields.kind, solid, size, ...edges.map(([, point]) => point)),
    grooved(lean),
  );
  const { volumeOf } = emptyModel().context;
  expect(result.removed).toBeCloseTo(volumeOf(grooved(lean)) - volumeOf(inTurn), 4);
  // One new face for each edge given, so none was passed over.
  expect(result.keys.filter((key) => /^f:(?:round|chamfer):/u.test(key))).toHaveLength(keys.length);
});
