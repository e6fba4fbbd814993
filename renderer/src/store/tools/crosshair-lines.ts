import { vecAdd, vecScale, vecSub, WORLD_DIRECTIONS, type Vec3 } from "#foundation/basics/math/vec3.ts";

import type { DraftGuides } from "./draft-tool.ts";

/** Guide lines that mark a point, reaching `half` to either side of it. */
export const crosshairLines = (
  point: Vec3,
  half: number,
  directions: readonly Vec3[] = WORLD_DIRECTIONS,
): DraftGuides["lines"] =>
  directions.map((direction) => [vecSub(point, vecScale(direction, half)), vecAdd(point, vecScale(direction, half))]);
