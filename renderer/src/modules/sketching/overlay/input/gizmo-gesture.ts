/*
 * Lets handles change where the text tool's text stands and how it is turned. Moving an anchor
 * that is a point of the sketch is an ordinary drag of that point; otherwise each move writes an
 * option of the tool. Both ways end by setting the pointer mark to the place of release.
 */
import { wrapDegrees, DEGREE } from "#foundation/basics/math/angles.ts";
import { angleOf } from "#foundation/basics/math/direction.ts";
import { add2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import { currentSketchSession, sketchSessionStore } from "../../session/store.ts";
import type { SketchToolOption } from "../../tools/sketch-tool-kind.ts";
import { positionAt, type SketchSurface } from "../sketch-surface.ts";
import { textToolAnchor } from "../text-preview.ts";

import { dragGesture } from "./drag-gesture.ts";
import type { Gesture } from "./gesture.ts";

export type GizmoHandle = "move" | "rotate";

const ANGLE_STEP_DEG = 15;
const ANGLE_SNAP_DEG = 3;

/** Moves or turns the text that is being written, by a handle that was taken at a place of the page. */
export function gizmoGesture(surface: SketchSurface, handle: GizmoHandle, place: Vec2): Gesture | undefined {
  const [session, grab] = [currentSketchSession(), positionAt(surface, place)];
  if (session?.tool.kind !== "text" || !grab) return undefined;
  const { sketch, tool } = session;
  const anchor = textToolAnchor(sketch, tool);
  if (!anchor) return undefined;
  if (handle === "move" && anchor.pointId) {
    return leavingAim(surface, dragGesture(surface, sketch, { id: anchor.pointId, grab }));
  }

  const optionAt = (position: Vec2): SketchToolOption => {
    if (handle === "move") return { anchor: { pos: add2(anchor.pos, sub2(position, grab)) } };
    const turn = angleOf(sub2(position, anchor.pos)) - angleOf(sub2(grab, anchor.pos));
    // The tool and the grab are those of the press, so the whole turn is added to the angle that
    // the text had then.
    const angle = wrapDegrees(tool.angle + turn / DEGREE);
    const step = Math.round(angle / ANGLE_STEP_DEG) * ANGLE_STEP_DEG;
    // Within 3 degrees of a multiple of 15 the angle catches: 43 becomes 45, while 40 stays 40.
    // Adding 0 turns a rounded -0 into 0.
    return { angle: (Math.abs(angle - step) <= ANGLE_SNAP_DEG ? step : Math.round(angle)) + 0 };
  };
  return leavingAim(surface, {
    move(pointer) {
      const position = positionAt(surface, pointer.place);
      if (position) sketchSessionStore.getState().setToolOption(optionAt(position));
    },
    // The last move has already set the option, so nothing is left to commit.
    release() {},
    cancel() {},
  });
}

/** The next text is aimed from where the handle was let go. */
const leavingAim = (surface: SketchSurface, gesture: Gesture): Gesture => ({
  ...gesture,
  release(pointer) {
    gesture.release(pointer);
    surface.marks.setState({ pointer: positionAt(surface, pointer.place) });
  },
});
