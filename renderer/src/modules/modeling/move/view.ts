/*
 * Turns the state of an open move into what the viewport shows: moved bodies and sketches, a
 * gizmo, rings, and labels that take typed numbers. The view is worked out from the given state
 * and keeps nothing itself; a typed value goes through changeTool, and the next view follows from
 * the changed tool. Ring labels and handle values share one function, while drags have sessions of
 * their own.
 */
import { vecAdd, vecDot, vecScale } from "#foundation/basics/math/vec3.ts";
import type { ToolViewContext, ViewportTool } from "#view/extensions/viewport-tool.ts";
import { chipLabel } from "#view/handles/chip-label.ts";
import type { ToolView, ViewLabel } from "#view/handles/tool-view.ts";
import type { AxisIndex } from "#view/picking/pick-target.ts";

import { changeTool } from "../active-tools/change-tool.ts";

import { beginMoveDrag, movePivot } from "./drags.ts";
import { moveHandles } from "./handles.ts";
import { bodiesWhileMoving, movedBodyTransforms } from "./moved-bodies.ts";
import { sketchesWhileMoving } from "./moved-sketches.ts";
import {
  axesOf,
  deltaOf,
  isAlongWorldAxes,
  isMoveTool,
  movedPivot,
  withAngle,
  withOffset,
  type MoveTool,
} from "./state.ts";

const LABEL_DISTANCE_MM = 40;
/** What turned axes leave of a zero. */
const NOISE = 1e-6;
const WORLD_LABELS = ["X offset", "Y offset", "Z offset"] as const;
const OWN_LABELS = ["Axis 1 offset", "Axis 2 offset", "Normal offset"] as const;

/**
 * The value is the part of the move that runs along the axis: for an axis of [0, 0.6, 0.8] and a
 * move of [0, 3, 4] it is 5.
 */
function offsetLabel(tool: MoveTool, index: AxisIndex): ViewLabel {
  const axis = axesOf(tool)[index];
  const pivot = movedPivot(tool);
  return {
    key: `move:${index}`,
    label: (isAlongWorldAxes(tool) ? WORLD_LABELS : OWN_LABELS)[index],
    unit: "mm",
    value: vecDot(deltaOf(tool), axis),
    at: vecAdd(pivot, vecScale(axis, LABEL_DISTANCE_MM)),
    pointing: axis,
    from: pivot,
    // Changes the tool as it is when the number is typed, but along the axis that the label was
    // made for.
    commit: (value) => changeTool(isMoveTool, (current) => withOffset(current, axis, value)),
  };
}

/** Digits go on with the value that has been changed already, such as by a drag, else with the first. */
function withTyping(labels: readonly ViewLabel[]): readonly ViewLabel[] {
  // Offsets stand before rings in the list, so a changed offset wins over a changed angle.
  const typed = labels.find(({ value }) => Math.abs(value) > NOISE) ?? labels[0];
  return labels.map((label) => (label === typed ? { ...label, takesTyping: true } : label));
}

function moveView({ state }: ToolViewContext): ToolView {
  const { activeTool: tool, evaluation } = state;
  if (!isMoveTool(tool)) return {};
  const handles = moveHandles(tool, state);
  const rings = handles.chips.map((chip) => chipLabel(chip, applyRingValue));
  const shown: ToolView = {
    handles,
    bodies: (bodies) => bodiesWhileMoving(tool, bodies),
    bodyTransforms: movedBodyTransforms(tool),
    sketches: (sketches) => sketchesWhileMoving(tool, sketches),
    labels: rings,
    typedValue: { negative: true },
  };
  // Without a pivot there is no place for the gizmo or the offset labels, but moved bodies and
  // ring labels are still shown.
  const origin = movePivot(tool, evaluation.bodies);
  if (!origin) return shown;
  const { delta, axes, sketch } = tool;
  // A region can't leave the plane of its sketch.
  const shownAxes: readonly AxisIndex[] = sketch?.regionKey === undefined ? [0, 1, 2] : [0, 1];
  // A region loses its third arrow. A whole sketch keeps all three, yet has just the one tile,
  // number 2, as a region does.
  return {
    ...shown,
    labels: withTyping([...shownAxes.map((axis) => offsetLabel(tool, axis)), ...rings]),
    gizmo: {
      origin,
      delta,
      ...(axes && { axes }),
      hiddenAxes: shownAxes.length < 3 ? [2] : [],
      tiles: sketch ? [2] : [0, 1, 2],
    },
  };
}

const RINGS: ReadonlyMap<string, AxisIndex> = new Map([
  ["ring:0", 0],
  ["ring:1", 1],
  ["ring:2", 2],
]);

/**
 * Returns false for a handle that is no ring, and leaves the tool alone.
 */
function applyRingValue(handle: string, value: number): boolean {
  const axis = RINGS.get(handle);
  if (axis === undefined) return false;
  changeTool(isMoveTool, (tool) => withAngle(tool, axis, value));
  return true;
}

export const moveViewportTool: ViewportTool = {
  kinds: ["move"],
  view: moveView,
  beginDrag: beginMoveDrag,
  applyHandleValue: applyRingValue,
};
