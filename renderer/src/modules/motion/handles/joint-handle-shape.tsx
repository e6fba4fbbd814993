/*
 * Draws one joint handle as SVG from an outline that is already projected to the screen: line,
 * allowed range, arrowheads, knob and, during a drag, the value. Separate shapes with a wider
 * stroke serve as pointer targets. The component keeps only the hover state; the drag itself
 * belongs to the parent, which learns of it through the callbacks.
 */
import { useState, type PointerEvent, type ReactNode } from "react";

import { roundTo } from "#foundation/basics/math/round-to.ts";
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { distanceText } from "#foundation/basics/text/distance-text.ts";
import { useLengthUnit } from "#interface/kit/fields/use-length-unit.ts";

import type { HandleOutline } from "./handle-outline.ts";
import type { JointHandle } from "./joint-handles.ts";

/**
 * Stroke widths of the pointer target by input device, wider for a pen or a finger than for the
 * mouse.
 */
const JOINT_HANDLE_HIT_WIDTH = { mouse: 14, pen: 18, touch: 36 } as const;
/**
 * Moves the label right of the knob and up, as y grows downwards in SVG.
 */
const LABEL_OFFSET = 12;

interface JointHandleShapeProps {
  readonly handle: JointHandle;
  readonly outline: HandleOutline;
  /** Null unless it is being dragged. */
  readonly draggedTo: number | null;
  readonly tablet: boolean;
  readonly onEnter: () => void;
  readonly onPress: (event: PointerEvent<SVGElement>) => void;
}

/**
 * One decimal is enough for pixels and keeps the attribute short.
 */
const pointsOf = (places: readonly Vec2[]): string =>
  places.map(([x, y]) => `${x.toFixed(1)},${y.toFixed(1)}`).join(" ");

export function JointHandleShape({ handle, outline, draggedTo, tablet, ...on }: JointHandleShapeProps): ReactNode {
  const [hoveredBy, setHoveredBy] = useState<"mouse" | "pen" | null>(null);
  const unit = useLengthUnit();
  const { knob, range, heads } = outline;
  // Decides the label too: a ring's value is in degrees, rounded to one decimal, an arrow's is a
  // length in the user's unit. A ring also gets a round target at its knob.
  const isRing = handle.kind === "revolute";
  const line = pointsOf(outline.line);
  const centre = { cx: knob[0].toFixed(1), cy: knob[1].toFixed(1) };
  // Shared by the target shapes, so that each carries the DOF it stands for.
  const hit = { className: "kor-handle-hit", "data-joint-handle": handle.dof };
  // The active mark ends in undefined and not false, so React leaves the attribute out when the
  // handle is idle.
  return (
    <g
      data-active={draggedTo !== null || hoveredBy !== null || undefined}
      onPointerDown={on.onPress}
      onPointerEnter={({ pointerType }) => {
        on.onEnter();
        // Touch sets no hover, but the parent is still told that the pointer came in.
        if (pointerType !== "touch") setHoveredBy(pointerType === "pen" ? "pen" : "mouse");
      }}
      onPointerLeave={() => setHoveredBy(null)}
    >
      <polyline className="kor-handle-line" points={line} />
      {range && <polyline className="kor-handle-range" points={pointsOf(range)} />}
      {heads.length > 0 && <path d={heads.map((head) => `M${pointsOf(head)}Z`).join("")} />}
      <circle className="kor-handle-knob" {...centre} r={tablet ? 9 : 6} />
      <polyline
        {...hit}
        points={line}
        strokeWidth={JOINT_HANDLE_HIT_WIDTH[tablet ? "touch" : (hoveredBy ?? "mouse")]}
      />
      {isRing && <circle {...hit} {...centre} r={tablet ? 14 : 9} />}
      {draggedTo !== null && (
        <text x={(knob[0] + LABEL_OFFSET).toFixed(1)} y={(knob[1] - LABEL_OFFSET).toFixed(1)}>
          {`${handle.label} ${isRing ? `${roundTo(draggedTo, 1)}°` : distanceText(draggedTo, unit)}`}
        </text>
      )}
    </g>
  );
}
