/*
 * Projects the eight corners of each box and puts an upright rectangle around those that have a
 * place in the view, with the depth of the box's centre beside it.
 */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { type Vec3 } from "#foundation/basics/math/vec3.ts";
import { boundsCentre, boxCorners, type Bounds } from "#foundation/model/evaluation/visible-bounds.ts";
import { viewDepth } from "#foundation/viewing/camera/camera-matrices.ts";
import type { CameraPose } from "#foundation/viewing/camera/camera-pose.ts";

import type { ScreenBox } from "./pointer-depth.ts";

/** The smallest rectangles around the boxes in the view, as far as they lie in front of the eye. */
export const screenBoxes = (
  boxes: readonly Bounds[],
  pose: CameraPose,
  project: (point: Vec3) => Vec2 | null,
): readonly ScreenBox[] =>
  boxes.flatMap((box) => {
    const corners = boxCorners(box)
      .map(project)
      .filter((place) => place !== null);
    // Without this, min and max of nothing would give infinite sides. The box is dropped, so
    // positions in the result needn't match those in `boxes`.
    if (corners.length === 0) return [];
    const [xs, ys] = [corners.map(([x]) => x), corners.map(([, y]) => y)];
    return [
      {
        left: Math.min(...xs),
        right: Math.max(...xs),
        top: Math.min(...ys),
        bottom: Math.max(...ys),
        depth: viewDepth(pose, boundsCentre(box)),
      },
    ];
  });
