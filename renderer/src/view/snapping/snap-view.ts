import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { projectToScreen } from "#foundation/viewing/camera/screen-rays.ts";

/** The picture that the pointer moves over, in logical pixels of the page. */
export interface SnapView {
  /** From the world to clip space, column by column. */
  readonly matrix: ArrayLike<number>;
  readonly left: number;
  readonly top: number;
  readonly width: number;
  readonly height: number;
}

/** Null for a point behind the eye. */
export function projectToPage({ matrix, left, top, width, height }: SnapView, point: Vec3): Vec2 | null {
  const place = projectToScreen(matrix, point, width, height);
  return place && [left + place[0], top + place[1]];
}

export const isSameView = (a: SnapView, b: SnapView): boolean =>
  a === b ||
  (a.left === b.left &&
    a.top === b.top &&
    a.width === b.width &&
    a.height === b.height &&
    Array.from(a.matrix).every((entry, at) => entry === b.matrix[at]));
