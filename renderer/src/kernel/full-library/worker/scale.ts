/*
 * Scales a body about a centre, by a factor of its own along each axis, and throws if the library
 * fails.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import type { FullOc } from "./full-oc.ts";
import { pack, unpack, type ShapeBytes } from "./shapes.ts";

export function scale(oc: FullOc, bytes: ShapeBytes, centre: Vec3, factors: Vec3): ShapeBytes {
  const transformation = new oc.gp_GTrsf_1();
  for (const axis of [0, 1, 2] as const) {
    transformation.SetValue(axis + 1, axis + 1, factors[axis]);
    // Keeps the centre in place: with centre 10 and factor 2 the shift is -10, and 10 goes to 20 -
    // 10 = 10.
    transformation.SetValue(axis + 1, 4, centre[axis] * (1 - factors[axis]));
  }
  transformation.SetForm();
  const maker = new oc.BRepBuilderAPI_GTransform_2(unpack(oc, bytes), transformation, true);
  if (!maker.IsDone()) throw new Error("OCCT could not scale the body");
  return pack(oc, maker.Shape());
}
