/*
 * Turns picked curves into an offset whose distance comes from a click or a typed value. The first
 * click on a curve that can be offset opens the gesture in `curveId`, and clicks on curves outside
 * the picked loops append to `loops`. After that, a click elsewhere or a typed distance makes the
 * edit. `step` and `preview` both measure through `offsetAim`, so a click commits the distance
 * that was shown. A successful edit empties the picks but leaves the mode, ready for the next
 * gesture.
 */
import { scale2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";
import { offsetSketchCurves } from "#foundation/sketch-edit/offset/offset-curves.ts";
import {
  isOffsetCurve,
  offsetChainIds,
  offsetLoopDistances,
  offsetLoopIndex,
  offsetToolFacing,
  type OffsetTool,
} from "#foundation/sketch-edit/offset/offset-loops.ts";
import { offsetArrow, signedOffsetDistance } from "#foundation/sketch-edit/offset/signed-distance.ts";

import { withHovered } from "./picked-geometry.ts";
import type { ToolSnap } from "./sketch-tool-event.ts";
import type { SketchToolKind } from "./sketch-tool-kind.ts";
import { previewOfEdit } from "./sketch-tool-preview.ts";
import { toolModes } from "./tool-modes.ts";

/** In millimetres. */
const SHORTEST = 1e-6;
/**
 * Spread into the state at the start and after an edit. `curveId` and `loops` have to be reset
 * together, since `curveId` is the first curve of `loops`.
 */
const NO_GESTURE = { curveId: null, loops: [] };

const modes = toolModes<OffsetTool>({
  label: "Offset",
  ariaLabel: "Offset mode",
  names: { chain: "Chain", single: "Single" },
  cleared: NO_GESTURE,
});

interface OffsetAim {
  /** The tool, measured from the curve that faces the pointer. */
  readonly facing: OffsetTool;
  /** 0 where the pointer has caught the curve. */
  readonly toPointer: number;
  /** 1 or -1: where a typed distance goes. */
  readonly side: number;
}

/**
 * Measures from the curve that `offsetToolFacing` chooses for the pointer. Below `SHORTEST` the
 * measure becomes exactly 0, which the callers test as "on the curve".
 */
function offsetAim(sketch: Sketch, tool: OffsetTool, { pos, cursor = pos }: ToolSnap): OffsetAim {
  const facing = offsetToolFacing(sketch, tool, pos);
  const measure = (to: Vec2): number => signedOffsetDistance(sketch, facing.curveId ?? "", to);
  const snapped = measure(pos);
  const toPointer = Math.abs(snapped) < SHORTEST ? 0 : snapped;
  // With the snap on the curve, the raw cursor decides the side. If it lies 0.3 to the negative
  // side, `side` is -1 and a typed 5 becomes -5. A cursor exactly on the curve gives 1.
  return { facing, toPointer, side: (toPointer || measure(cursor)) < 0 ? -1 : 1 };
}

export const withFlippedLoop = (tool: OffsetTool, index: number): OffsetTool => ({
  ...tool,
  loops: tool.loops.map((loop, i) => (i === index ? { ...loop, flip: !loop.flip } : loop)),
});

export const offsetTool: SketchToolKind<OffsetTool> = {
  label: "Offset",
  command: { id: "sketch.offset", shortcut: "O", keywords: ["parallel copy", "offset edge"] },
  place: "changes",
  start: () => ({ kind: "offset", mode: "chain", ...NO_GESTURE }),
  kept: ({ mode }) => ({ mode }),
  hasPendingInput: ({ curveId }) => curveId !== null,
  picksOnlyCurves: true,
  ...modes,

  step(sketch, tool, event) {
    if (event.type === "finish") return { tool };
    const hit = event.type === "click" ? event.hit?.id : undefined;
    const picked = hit !== undefined && isOffsetCurve(sketch, hit) ? hit : undefined;
    // Comes before the distance is measured, so a click on a new curve adds a loop and never sets
    // the distance.
    if (picked !== undefined && offsetLoopIndex(sketch, tool, picked) < 0) {
      const loops = [...tool.loops, { curveId: picked, flip: false }];
      return { tool: { ...tool, curveId: tool.curveId ?? picked, loops } };
    }
    // Past this line a curve is picked and the event is a click or a typed distance.
    if (tool.curveId === null || (event.type === "value" && event.field !== "distance")) return { tool };
    // Another curve of a picked chain, clicked to pick that once more.
    if (picked !== undefined && Math.abs(signedOffsetDistance(sketch, picked, event.snap.pos)) < SHORTEST)
      return { tool };
    const { facing, toPointer, side } = offsetAim(sketch, tool, event.snap);
    // The sign of a typed number is dropped: 5 and -5 both go to the side of the pointer.
    const distance = event.type === "click" ? toPointer : Math.abs(event.value) * side;
    if (Math.abs(distance) < SHORTEST) return { tool };
    const edit = offsetSketchCurves(sketch, offsetLoopDistances(sketch, facing, distance));
    // The picks stay, so another distance can be tried at once.
    if (!edit) return { tool, notice: "The offset would fold over a curve: use a smaller distance." };
    return { tool: { ...tool, ...NO_GESTURE }, edit };
  },

  preview(sketch, tool, { snap, hover }) {
    const picked = tool.loops.flatMap(({ curveId }) =>
      tool.mode === "chain" ? [...offsetChainIds(sketch, curveId)] : [curveId],
    );
    const highlight = withHovered(picked, hover?.kind === "curve" ? hover : null);
    if (tool.curveId === null) return { highlight };
    const { facing, toPointer, side } = offsetAim(sketch, tool, snap);
    // On the curve itself the arrows show where a typed distance would go.
    const requests = offsetLoopDistances(sketch, facing, toPointer || side * Number.MIN_VALUE);
    const arrows = requests.flatMap(({ curveId, distance }, index) => {
      // A single loop gets no arrow, as the pointer alone picks its side.
      const arrow = requests.length > 1 && offsetArrow(sketch, curveId);
      // On the curve the distance is plus or minus `Number.MIN_VALUE`. Its sign is still 1 or -1,
      // so the arrow keeps a direction.
      return arrow ? [{ index, at: arrow.at, dir: scale2(arrow.left, Math.sign(distance)) }] : [];
    });
    const chips = [{ field: "distance", value: Math.abs(toPointer), at: snap.pos }];
    return { ...previewOfEdit(sketch, offsetSketchCurves(sketch, requests)), highlight, chips, arrows };
  },

  options(tool, actions) {
    const rows = modes.options(tool, actions);
    const text = `${tool.loops.length} loops · click an arrow to flip its side`;
    return tool.loops.length > 1 ? [...rows, { kind: "note", id: "loops", label: "", text }] : rows;
  },

  prompt({ curveId, mode }) {
    if (curveId !== null) return "Click a side or type a distance.";
    return mode === "single" ? "Click the curve to offset." : "Click the curve or chain to offset.";
  },
  hint: () => "Click another curve to add its loop.",
};
