import type { Bounds } from "#foundation/evaluation/visible-bounds.ts";
import { vecAdd, vecScale, type Vec3 } from "#foundation/math/vec3.ts";

export const centreOf = ({ min, max }: Bounds): Vec3 => vecScale(vecAdd(min, max), 0.5);
