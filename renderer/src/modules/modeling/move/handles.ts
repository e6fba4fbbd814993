/*
 * Lays out the rotation rings of the move tool and a number chip for each, all around the pivot as
 * moved so far. The chips are made from the rings and share their handle names and values, so the
 * two can't disagree. A sketch gets the pivot alone.
 */
import { WORLD_AXES } from "#foundation/model/references/axis-refs.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { arcPoint } from "#view/handles/arc-point.ts";
import { EMPTY_HANDLES, type AngleHandle, type ToolHandles, type ValueChip } from "#view/handles/tool-view.ts";

import { moveRotationSnap } from "./rotation-snap.ts";
import { anglesOf, axesOf, isAlongWorldAxes, movedPivot, type MoveTool } from "./state.ts";

const RING_RADIUS_MM = 28;
/** Each axis, and the one at which its angle starts. */
const RINGS = [
  [0, 1],
  [1, 2],
  [2, 0],
] as const;

/** Three rings around the pivot; a sketch only moves. */
export function moveHandles(tool: MoveTool, state: DocumentState): ToolHandles {
  const pivot = movedPivot(tool);
  if (tool.sketch) return { ...EMPTY_HANDLES, pivot };
  const axes = axesOf(tool);
  const angles = anglesOf(tool);
  const isWorld = isAlongWorldAxes(tool);
  const rings = RINGS.map(([axis, start]): AngleHandle => ({
    handle: `ring:${axis}`,
    center: pivot,
    axis: axes[axis],
    ref: axes[start],
    radius: RING_RADIUS_MM,
    value: angles[axis],
    ring: true,
    color: null,
    // Worked out only when called, with the tool and state this layout was made from.
    snap: () => moveRotationSnap(tool, axis, state),
  }));
  // The index also serves as the axis number, which holds because RINGS lists the axes in the
  // order 0, 1, 2. The chips sit at 1.5 × 28 = 42 mm from the pivot, outside the rings.
  const chips = rings.map((ring, index): ValueChip => ({
    handle: ring.handle,
    label: isWorld ? `Rotate ${WORLD_AXES[index]}` : `Rotate about axis ${index + 1}`,
    prefix: isWorld ? (WORLD_AXES[index] ?? "") : `R${index + 1}`,
    unit: "deg",
    value: ring.value,
    at: arcPoint({ ...ring, radius: 1.5 * ring.radius }, -45),
  }));
  return { ...EMPTY_HANDLES, angles: rings, chips, pivot };
}
