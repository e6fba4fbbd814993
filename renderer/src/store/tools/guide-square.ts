import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { frameFromNormal, planePoint, type PlaneFrame } from "#foundation/model/references/plane-frame.ts";

import type { DraftGuides } from "./draft-tool.ts";

/** A guide that shows a plane around a point of it; `plane` is its normal, or the directions of its sides. */
export function guideSquare(origin: Vec3, plane: Vec3 | PlaneFrame, half: number): DraftGuides["planes"][number] {
  const frame = { ...("u" in plane ? plane : frameFromNormal(plane, origin)), origin };
  const corner = (x: number, y: number): Vec3 => planePoint(frame, x * half, y * half);
  return [corner(-1, -1), corner(1, -1), corner(1, 1), corner(-1, 1)];
}
