/*
 * Gathers boxes and points that tell how far sketches and handles reach. A sketch without bounds
 * adds no box, and handles that are absent add no points.
 */
import { vecAdd, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { EvaluatedSketch } from "#foundation/model/evaluation/evaluated-sketch.ts";
import { sketchShapes } from "#foundation/model/evaluation/sketch-shapes.ts";
import type { Bounds } from "#foundation/model/evaluation/visible-bounds.ts";

import { extrudeArrowTip } from "./handles/handles.ts";
import type { SceneHandles } from "./scene-inputs.ts";

/** The boxes around all that the sketches show. */
export const sketchBoxes = (sketches: readonly EvaluatedSketch[]): readonly Bounds[] =>
  sketches.flatMap((sketch) => sketchShapes(sketch).bounds ?? []);

/** What of the handles must not be cut off by the camera's clip planes. */
export const handlePoints = ({
  extrudeHandle,
  moveHandle,
  axisHandles,
  angleHandles,
}: Omit<SceneHandles, "guides" | "pivot">): readonly Vec3[] => [
  ...axisHandles.flatMap(({ base, dir, length }) => [base, vecAdd(base, vecScale(dir, length))]),
  ...angleHandles.flatMap(({ center, radius }) => {
    // Two opposite corners of a cube stand for the whole circle, whatever its axis. A radius of 10
    // around the origin gives (-10, -10, -10) and (10, 10, 10), which holds an arc of any length.
    const reach: Vec3 = [radius, radius, radius];
    return [vecSub(center, reach), vecAdd(center, reach)];
  }),
  ...(extrudeHandle ? [extrudeHandle.origin, extrudeArrowTip(extrudeHandle)] : []),
  ...(moveHandle ? [moveHandle.origin] : []),
];
