import { vecAdd, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";

import type { DraftGuides } from "./draft-tool.ts";

const WORLD_DIRECTIONS: readonly Vec3[] = [
  [1, 0, 0],
  [0, 1, 0],
  [0, 0, 1],
];

/** Guide lines that mark a point, reaching `half` to either side of it. */
export const crosshairLines = (point: Vec3, half: number, directions = WORLD_DIRECTIONS): DraftGuides["lines"] =>
  directions.map((direction) => [vecSub(point, vecScale(direction, half)), vecAdd(point, vecScale(direction, half))]);
