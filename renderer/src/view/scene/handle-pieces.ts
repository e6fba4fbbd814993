/*
 * Breaks the handles down into straight pieces, given by their ends. Arrows give one piece each,
 * arcs and rings a fixed number of chords.
 */
import { vecAdd, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { arcPoint } from "#view/handles/arc-point.ts";

import { extrudeArrowTip, moveArrows } from "./handles/handles.ts";
import type { SceneHandles } from "./scene-inputs.ts";

const ARC_STEPS = 24;

/** Every arrow, arc and ring, as the ends of the straight pieces that it is made of. */
export function handlePieces(handles: Omit<SceneHandles, "guides" | "pivot">): readonly (readonly Vec3[])[] {
  const { extrudeHandle, moveHandle, axisHandles, angleHandles } = handles;
  return [
    ...(extrudeHandle ? [[extrudeHandle.origin, extrudeArrowTip(extrudeHandle)]] : []),
    ...(moveHandle ? moveArrows(moveHandle).map(({ base, tip }) => [base, tip]) : []),
    ...axisHandles.map(({ base, dir, length }) => [base, vecAdd(base, vecScale(dir, length))]),
    ...angleHandles.flatMap((arc) => {
      // A ring goes all the way round whatever its value, in steps of 15°. An arc of -180° has
      // steps of -7.5°, so the sign carries the direction.
      const step = (arc.ring ? 360 : arc.value) / ARC_STEPS;
      return Array.from({ length: ARC_STEPS }, (_, at) => [arcPoint(arc, at * step), arcPoint(arc, (at + 1) * step)]);
    }),
  ];
}
