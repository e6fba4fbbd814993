/*
 * Gives the middle of a box: 0 to 60 gives 30.
 */
import { vecAdd, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { Bounds } from "#foundation/model/evaluation/visible-bounds.ts";

export const centreOf = ({ min, max }: Bounds): Vec3 => vecScale(vecAdd(min, max), 0.5);
