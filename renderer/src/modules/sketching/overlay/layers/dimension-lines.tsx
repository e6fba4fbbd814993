/*
 * Draws each dimension as two paths along the same lines: a visible one with arrowheads, and a
 * grip without them that takes the press. A press selects the dimension through the session store,
 * unless geometry lies under the pointer.
 */
import { memo, type PointerEvent, type ReactNode } from "react";

import { rotate2 } from "#foundation/basics/math/direction.ts";
import { add2, dist2, normalize2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { samplePointer } from "#interface/viewport/pointer-sample.ts";

import { sketchSessionStore } from "../../session/store.ts";
import type { ShownDimension } from "../annotations.ts";
import type { StateOf } from "../emphasis.ts";
import { pathThrough } from "../screen-path.ts";
import { hitUnder, type SketchSurface } from "../sketch-surface.ts";

const ARROW_PX = 7;
const ARROW_SPREAD = 0.35;

interface DimensionLinesProps {
  readonly shown: readonly ShownDimension[];
  readonly stateOf: StateOf;
  readonly surface: SketchSurface;
}

export const DimensionLines = memo(function DimensionLines({
  shown,
  stateOf,
  surface,
}: DimensionLinesProps): ReactNode {
  const select = (event: PointerEvent, id: string): void => {
    // Geometry under the line goes first.
    if (event.button !== 0 || hitUnder(surface, samplePointer(event))) return;
    // Stopped only here, so that a press refused above still reaches the handlers further out.
    event.stopPropagation();
    sketchSessionStore.getState().select([id], { additive: event.shiftKey });
  };
  return shown.map(({ dimension: { id, driven }, lines, anchor, label }) => {
    // A label that had to give way stays tied to its dimension.
    const path = [...lines, [anchor, label]].map((line) => pathThrough(line)).join("");
    return (
      <g key={id}>
        <path
          className="kor-sketch-dimension"
          data-state={`${stateOf(id)} ${driven ? "driven" : ""}`}
          d={path + arrowheads(lines)}
        />
        <path className="kor-sketch-dimension-grip" d={path} onPointerDown={(event) => select(event, id)} />
      </g>
    );
  });
});

/** Where the witness lines of a distance meet its line. */
function arrowheads([, first, second]: ShownDimension["lines"]): string {
  // The first line is skipped; the tips are the second ends of the next two. Closer than 21
  // pixels, two heads of 7 would leave hardly any line between them. The check also keeps
  // normalize2 from getting a zero vector.
  const [from, to] = [first?.[1], second?.[1]];
  if (!from || !to || dist2(from, to) < 3 * ARROW_PX) return "";
  const headAt = (tip: Vec2, other: Vec2): string => {
    const back = scale2(normalize2(sub2(other, tip)), ARROW_PX);
    // Both barbs run back towards the other tip, so the heads point outwards.
    return pathThrough([add2(tip, rotate2(back, ARROW_SPREAD)), tip, add2(tip, rotate2(back, -ARROW_SPREAD))]);
  };
  return headAt(from, to) + headAt(to, from);
}
