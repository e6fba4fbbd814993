/*
 * Turns a running extrude and the outline of its profile into the handles beside the main arrow:
 * one arrow for the second side and one lever for the taper. Either may be absent, and each one
 * present also gets a chip with its value at its tip. Nothing is kept between calls. Both start
 * from the profile's centre moved along the normal by the start offset.
 */
import {
  vecAdd,
  vecCross,
  vecDot,
  vecMidpoint,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import type { ProfileOutline } from "#foundation/model/evaluation/profile-outline.ts";
import { frameFromNormal } from "#foundation/model/references/plane-frame.ts";
import { arcPoint } from "#view/handles/arc-point.ts";
import { EMPTY_HANDLES, type AngleHandle, type AxisHandle, type ToolHandles } from "#view/handles/tool-view.ts";

import type { ExtrudeTool } from "./state.ts";

/** Shorter arrows couldn't be grabbed. */
const MIN_ARROW_MM = 8;
/**
 * The taper's radius is 0.6 of the extrusion's length, held between these two: a distance of 5
 * gives 6, 20 gives 12 and 50 gives 20.
 */
const LEAST_TAPER_RADIUS = 6;
const MOST_TAPER_RADIUS = 20;

/** Where the extrusion begins. */
export const extrudeOrigin = ({ center, normal }: ProfileOutline, { startOffset = 0 }: ExtrudeTool): Vec3 =>
  vecAdd(center, vecScale(normal, startOffset));

/** The handles beside the arrow: the second side and the taper. */
export function extrudeHandles(tool: ExtrudeTool, outline: ProfileOutline): ToolHandles {
  const second = tool.sides === "two" ? secondSide(tool, outline) : null;
  const taper = taperHandle(tool, outline);
  return {
    ...EMPTY_HANDLES,
    axis: second ? [second] : [],
    angles: taper ? [taper] : [],
    chips: [
      ...(second
        ? [
            {
              handle: second.handle,
              label: "Second side distance",
              unit: "mm" as const,
              value: second.value,
              at: vecAdd(second.base, vecScale(second.dir, second.length)),
              pointing: second.dir,
            },
          ]
        : []),
      ...(taper
        ? [
            {
              handle: taper.handle,
              label: "Taper angle",
              prefix: "∠",
              unit: "deg" as const,
              value: taper.value,
              at: arcPoint(taper, taper.value),
              pointing: vecNormalize(vecSub(arcPoint(taper, taper.value), taper.center)),
            },
          ]
        : []),
    ],
  };
}

function secondSide(tool: ExtrudeTool, outline: ProfileOutline): AxisHandle {
  const { distance, distance2 = 0 } = tool;
  const base = extrudeOrigin(outline, tool);
  // Runs against the first side, so it flips when the distance changes sign. A distance of 0
  // counts as positive.
  const dir = vecScale(outline.normal, distance < 0 ? 1 : -1);
  return {
    handle: "extrude2",
    base,
    dir,
    length: Math.max(distance2, MIN_ARROW_MM),
    dragDir: dir,
    value: distance2,
    snap: () => ({ zero: base, dir, facing: dir, start: false, min: 0 }),
  };
}

/** A lever on the outermost side of the profile. */
function taperHandle(tool: ExtrudeTool, outline: ProfileOutline): AngleHandle | null {
  const { distance, extent = "distance", taper = 0 } = tool;
  const { center, normal, points } = outline;
  // The lever takes its length and direction from the distance, so it needs a plain extent and a
  // distance other than 0.
  if (extent !== "distance" || distance === 0 || points.length < 2) return null;
  const { u } = frameFromNormal(normal, [0, 0, 0]);
  // Asked with each move of the pointer, and the outline of hundreds of holes has a hundred thousand points.
  const along = points.map((point) => vecDot(point, u));
  // Each sum is twice the position along u of the midpoint between a point and the one before it;
  // the first point pairs with the last. Positions -5, 5, 5, -5 give -10, 0, 10, 0, so the lever
  // goes between points 1 and 2.
  const reaches = along.map((reach, index) => reach + (along.at(index - 1) ?? reach));
  // Spreading that many numbers into Math.max could overflow the call stack, so they are folded
  // one by one.
  const side = reaches.indexOf(reaches.reduce((most, reach) => Math.max(most, reach)));
  const outermost = vecMidpoint(points[side] ?? center, points.at(side - 1) ?? center);
  const arm = vecSub(outermost, center);
  const outwards = vecNormalize(vecSub(arm, vecScale(normal, vecDot(arm, normal))));
  const ref = vecScale(normal, Math.sign(distance));
  const length = Math.abs(distance);
  return {
    handle: "extrudeTaper",
    center: vecAdd(extrudeOrigin(outline, tool), arm),
    axis: vecCross(outwards, ref),
    ref,
    radius: Math.min(MOST_TAPER_RADIUS, Math.max(LEAST_TAPER_RADIUS, 0.6 * length)),
    value: taper,
    ring: false,
    color: null,
    snapDeg: 1,
    drag: "lever",
    lever: length,
  };
}
