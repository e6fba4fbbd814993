/*
 * Runs the pointer drags of the move tool: along one axis by an arrow, or along two by a tile; the
 * pivot handle is passed on to its own drag. A drag remembers the delta at the grab and works out
 * each new delta from that, so rounding doesn't add up over many pointer moves. Offsets go through
 * a snapper per axis and then setOffsets, which writes the tool back through changeTool.
 */
import { vecAdd, vecDot, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { intersectRayPlane } from "#foundation/viewing/camera/screen-rays.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { axisDragGrab } from "#view/handles/axis-drag.ts";
import type { DragPointer, DragSession } from "#view/handles/drag-session.ts";
import { roundToStep } from "#view/handles/round-to-step.ts";
import type { PickTarget } from "#view/picking/pick-target.ts";
import { transformedBodies } from "#view/scene/bodies/transformed-bodies.ts";
import type { AxisSnapper } from "#view/snapping/axis-snapper.ts";
import { createAxisSnapper, snapDragValue } from "#view/snapping/drag-snapping.ts";
import { clearSnapTarget, showSnapTarget } from "#view/snapping/published-snap.ts";
import type { DragAxis } from "#view/snapping/snap-index.ts";

import { changeTool } from "../active-tools/change-tool.ts";

import { movedBodyTransforms } from "./moved-bodies.ts";
import { pivotDrag } from "./pivot-drag.ts";
import { axesOf, deltaOf, isMoveTool, movementSteps, movingBodyIds, withDelta, type MoveTool } from "./state.ts";

/**
 * One shared object, because movedBodyTransforms finds its known matrices by the identity of the
 * delta; a new literal each time would miss them.
 */
const NO_DELTA = { dx: 0, dy: 0, dz: 0 };

/** The pivot before the move; null while the body isn't evaluated. */
export const movePivot = (tool: MoveTool, bodies: readonly ResultBody[]): Vec3 | null =>
  tool.sketch || findBody({ bodies }, tool.bodyId) ? tool.pivot : null;

/** The bodies as the tool has turned them are what is lined up; 0 is where they stood. */
export function moveDragAxis(tool: MoveTool, dir: Vec3, bodies: readonly ResultBody[]): DragAxis {
  const ids = movingBodyIds(tool);
  // With `copy` on, movedBodyTransforms would file the matrices under the ids of the copies, and
  // the bodies picked out here would not match. The zero delta leaves just the turn.
  const turned = { ...tool, delta: NO_DELTA, copy: false };
  const movers = bodies.filter(({ id }) => ids.includes(id));
  const isTurned = movementSteps(turned).length > 0;
  // When copying, the originals stay where they are, so their ids aren't given as moving.
  return {
    zero: tool.pivot,
    dir,
    moverBodies: isTurned ? transformedBodies(movers, movedBodyTransforms(turned)) : movers,
    ...(!tool.copy && { movingBodyIds: ids }),
  };
}

const FREE_STEP_MM = 0.001;

/** How far to go along an axis. */
function snappedOffset(snapper: AxisSnapper, offset: number, pointer: DragPointer): number {
  // A snapped value is kept exactly, as rounding could pull it off its target; a free one such as
  // 12.34567 becomes 12.346.
  const { value, snapped } = snapDragValue(snapper, offset, pointer);
  return snapped ? value : roundToStep(value, FREE_STEP_MM);
}

/** Starts from the delta that the tool had, and replaces its parts along some axes. */
function setOffsets(start: Vec3, offsets: readonly (readonly [axis: Vec3, offset: number])[]): void {
  // An offset is the whole distance along its axis, not an addition: from (5, 2, 0), X at 8 adds 8
  // - 5 = 3 and gives (8, 2, 0). Each one is measured against `start`, which works for two axes
  // only if they are at right angles. No offsets give `start` back.
  const delta = offsets.reduce(
    (sum, [axis, offset]) => vecAdd(sum, vecScale(axis, offset - vecDot(start, axis))),
    start,
  );
  const [x, y, z] = delta;
  // Turned axes leave noise in the last digits.
  changeTool(isMoveTool, (tool) => withDelta(tool, [roundToStep(x, 1e-9), roundToStep(y, 1e-9), roundToStep(z, 1e-9)]));
}

export function beginMoveDrag(target: PickTarget, pointer: DragPointer, state: DocumentState): DragSession | null {
  const { activeTool: tool, evaluation } = state;
  if (!isMoveTool(tool)) return null;
  if (target.kind === "toolHandle" && target.handle === "pivot") return pivotDrag(tool);
  // Without the evaluated body there is nothing to line up. The pivot handle is dealt with before
  // this test and doesn't depend on it.
  if (!movePivot(tool, evaluation.bodies)) return null;
  if (target.kind === "moveHandle") return arrowDrag(tool, axesOf(tool)[target.axis], pointer, state);
  return target.kind === "moveTile" ? tileDrag(tool, target.plane, pointer, state) : null;
}

function arrowDrag(tool: MoveTool, axis: Vec3, { ray }: DragPointer, state: DocumentState): DragSession {
  const snapper = createAxisSnapper(moveDragAxis(tool, axis, state.evaluation.bodies), state);
  const start = deltaOf(tool);
  // The grab is given the offset the tool already has, 5 for a delta of (5, 2, 0) along X, because
  // setOffsets expects whole distances and the body would otherwise jump back.
  const offsetAt = axisDragGrab(tool.pivot, axis, ray, vecDot(start, axis));
  return {
    move(pointer) {
      // A pointer without a ray leaves the tool as it is.
      if (pointer.ray) setOffsets(start, [[axis, snappedOffset(snapper, offsetAt(pointer.ray), pointer)]]);
    },
    end: clearSnapTarget,
    revert: () => setOffsets(start, []),
  };
}

/** Moves along two axes at once. */
function tileDrag(tool: MoveTool, plane: 0 | 1 | 2, { ray }: DragPointer, state: DocumentState): DragSession | null {
  const axes = axesOf(tool);
  const start = deltaOf(tool);
  // The plane passes through the pivot as already moved, and `plane` is the index of the axis it
  // is perpendicular to. A ray that misses it gives null: no drag at the start, no change later
  // on.
  const pointAt = (to: DragPointer["ray"]): Vec3 | null =>
    to && intersectRayPlane(to.origin, to.direction, vecAdd(tool.pivot, start), axes[plane]);
  const grabbed = pointAt(ray);
  if (!grabbed) return null;
  // Plane 2 leaves axes 0 and 1, each with its own snapper, so one can snap while the other moves
  // freely.
  const inPlane = axes
    .filter((_, index) => index !== plane)
    .map((axis) => ({
      axis,
      snapper: createAxisSnapper(moveDragAxis(tool, axis, state.evaluation.bodies), state),
    }));
  return {
    move(pointer) {
      const point = pointAt(pointer.ray);
      if (!point) return;
      // With a start of (5, 0, 0), a grab at (1, 1, 0) and the pointer now at (4, 3, 0), this is
      // (8, 2, 0): offsets 8 and 2 on world axes X and Y.
      const dragged = vecAdd(start, vecSub(point, grabbed));
      setOffsets(
        start,
        inPlane.map(({ axis, snapper }) => [axis, snappedOffset(snapper, vecDot(dragged, axis), pointer)] as const),
      );
      // Each snapper shows its own target, and the last one clears what the first has shown.
      const [first, second] = inPlane.map(({ snapper }) => snapper.current);
      if (first && !second) showSnapTarget(first, null);
    },
    end: clearSnapTarget,
    revert: () => setOffsets(start, []),
  };
}
