import { DEGREE } from "#foundation/basics/math/angles.ts";
import { rotate2 } from "#foundation/basics/math/direction.ts";
import { add2, dist2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { transformDirectionBy, transformPointBy } from "#foundation/geometry/placement.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { imageHeightOf } from "#foundation/model/feature-kinds/canvas/placed-picture.ts";
import type { ReferenceImageFeature } from "#foundation/model/feature-kinds/canvas/reference-image.ts";
import { planePoint, type PlaneFrame } from "#foundation/model/references/plane-frame.ts";
import { planeFrameOf } from "#foundation/model/references/resolve-plane.ts";

import { seenFromOutside } from "./seen-from-outside.ts";

/** The plane of the picture, where later steps have turned it to; none once it can't be found. */
export function placedImageFrame(
  { id, plane }: Pick<ReferenceImageFeature, "id" | "plane">,
  evaluation: EvaluationResult,
): PlaneFrame | undefined {
  const frame = planeFrameOf(plane, evaluation);
  const placement = evaluation.placements?.[id];
  if (!frame || !placement) return frame;
  return {
    origin: transformPointBy(placement, frame.origin),
    u: transformDirectionBy(placement, frame.u),
    v: transformDirectionBy(placement, frame.v),
    normal: transformDirectionBy(placement, frame.normal),
  };
}

/** The picture's bottom left, bottom right, top right and top left. */
export function imageCorners(image: ReferenceImageFeature, frame: PlaneFrame): readonly Vec3[] {
  const [x, y] = [image.width / 2, imageHeightOf(image) / 2];
  const [rightWay, topWay] = image.plane.kind === "face" ? seenFromOutside(frame) : [1, 1];
  const [right, top] = [rightWay * x, topWay * y];
  const corners: readonly Vec2[] = [
    [-right, -top],
    [right, -top],
    [right, top],
    [-right, top],
  ];
  return corners.map((corner) => planePoint(frame, ...add2(image.center, rotate2(corner, image.rotation * DEGREE))));
}

/** Whether a point of the plane lies on the picture. */
export function isInsideImage(image: ReferenceImageFeature, point: Vec2): boolean {
  const [x, y] = rotate2(sub2(point, image.center), -image.rotation * DEGREE);
  return Math.abs(x) <= image.width / 2 && Math.abs(y) <= imageHeightOf(image) / 2;
}

/** Scales the picture about `a`, so that `b` comes to lie that far from it. Null for one and the same point. */
export function calibrateImage(
  { center, width }: Pick<ReferenceImageFeature, "center" | "width">,
  a: Vec2,
  b: Vec2,
  distance: number,
): Pick<ReferenceImageFeature, "center" | "width"> | null {
  const now = dist2(a, b);
  if (!(now > 1e-9 && distance > 0)) return null;
  const factor = distance / now;
  return { center: add2(a, scale2(sub2(center, a), factor)), width: width * factor };
}
