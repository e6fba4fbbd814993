import { mat4Multiply, type Matrix4 } from "#foundation/basics/math/matrix4.ts";
import { vecAdd, vecDot, vecNormalize, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { Bounds } from "#foundation/model/evaluation/visible-bounds.ts";

import { cameraClipRange, viewProjection } from "../camera/camera-matrices.ts";
import { cameraBasis, cameraEye, isOrthographic, type CameraBasis, type CameraPose } from "../camera/camera-pose.ts";
import type { PlaneEquation } from "../section/section-plane.ts";

/** A point on the grid: pixels from its top left corner, and the depth. */
export type GridPoint = readonly [x: number, y: number, depth: number];

/** A camera whose picture is a grid of pixels. */
export interface GridCamera {
  readonly width: number;
  readonly height: number;
  /** From the world to pixels and depth, once divided by the last coordinate. */
  readonly toGrid: Matrix4;
  readonly basis: CameraBasis;
  /** Null for a parallel view. */
  readonly eye: Vec3 | null;
  /** Towards the light, which comes from above and to the left of the viewer. */
  readonly light: Vec3;
  /** What has p · normal > offset lies too near to the eye, or behind it. Null for a parallel view, which shows all. */
  readonly nearPlane: PlaneEquation | null;
}

/** The clip range follows the box around all that is drawn. */
export function gridCamera(pose: CameraPose, box: Bounds | null, width: number, height: number): GridCamera {
  const planes = cameraClipRange(pose, box, null);
  const basis = cameraBasis(pose);
  const eye = isOrthographic(pose) ? null : cameraEye(pose);
  // prettier-ignore
  const fromClipSpace = Float32Array.of(
    width / 2, 0, 0, 0,
    0, -height / 2, 0, 0,
    0, 0, 1, 0,
    width / 2, height / 2, 0, 1,
  );
  return {
    width,
    height,
    toGrid: mat4Multiply(fromClipSpace, viewProjection(pose, width / height, planes)),
    basis,
    eye,
    light: vecNormalize(vecAdd(basis.back, vecAdd(vecScale(basis.up, 0.7), vecScale(basis.right, -0.45)))),
    nearPlane: eye && { normal: basis.back, offset: vecDot(eye, basis.back) - planes.near },
  };
}

/** For points before the near plane. */
export function toGridPoint({ toGrid: m }: GridCamera, [x, y, z]: Vec3): GridPoint {
  const row = (at: number): number =>
    (m[at] ?? 0) * x + (m[at + 4] ?? 0) * y + (m[at + 8] ?? 0) * z + (m[at + 12] ?? 0);
  const w = row(3);
  return [row(0) / w, row(1) / w, row(2) / w];
}
