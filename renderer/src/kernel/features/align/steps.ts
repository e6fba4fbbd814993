/*
 * Turns a pair of alignment elements into an ordered list of shifts and turns. Two planes go to
 * planeOntoPlane, lines and points are handled here, and a plane paired with either is refused.
 */
import {
  anyPerpendicular,
  vecAcross,
  vecAdd,
  vecDot,
  vecNegate,
  vecScale,
  vecSub,
} from "#foundation/basics/math/vec3.ts";
import { shiftSteps, turnSteps, type PlacementStep } from "#foundation/geometry/placement.ts";
import { planeOntoPlane, turnOnto, type AlignOptions } from "#foundation/model/references/align-motion.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";

import type { AlignElement } from "./element.ts";

/** The motion that lays one element on another. It turns about the moved point first, so that point's way is known. */
export function alignSteps(from: AlignElement, to: AlignElement, options: AlignOptions): readonly PlacementStep[] {
  if (from.type === "plane" && to.type === "plane") return planeOntoPlane(from, to, options);
  if (from.type === "plane" || to.type === "plane") {
    throw new FeatureError(
      "Align a plane to a plane, an axis to an axis, or a centre to a centre or an axis (and back)",
    );
  }
  const { flip, center, offset, turn } = options;
  const way = vecSub(to.point, from.point);
  // Without centring, a line moves just sideways until it runs through the point: a pin from z = 0
  // to 6 keeps that height.
  if (to.type === "point") return shiftSteps(from.type === "line" && !center ? vecAcross(way, from.dir) : way);

  const { dir } = to;
  const landing = [
    ...shiftSteps(vecAdd(center ? way : vecAcross(way, dir), vecScale(dir, offset))),
    ...turnSteps(to.point, dir, turn),
  ];
  if (from.type === "point") return landing;
  // Unflipped, the line takes the sense of the target that needs the smaller turn. At a right
  // angle the product is 0 and dir itself is used.
  const isNearer = vecDot(from.dir, dir) >= 0;
  const sideways = anyPerpendicular(from.dir);
  return [...turnOnto(from.dir, isNearer === flip ? vecNegate(dir) : dir, from.point, sideways), ...landing];
}
