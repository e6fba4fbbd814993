import type { ComponentProps, PointerEvent, ReactNode } from "react";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";

import "./drag-handles.css";

export const placeOfPointer = ({ clientX, clientY }: PointerEvent): Vec2 => [clientX, clientY];

interface DragHandlesProps extends ComponentProps<"svg"> {
  /** The `pointerId` of the drag that is under way. */
  readonly draggedBy: number | undefined;
  readonly onHandleMove: (event: PointerEvent) => void;
  /** Also when the browser takes the pointer away. */
  readonly onHandleRelease: () => void;
}

/**
 * A layer over the view for a module's own handles. The one that is pressed gives it the pointer, so that a drag outlives
 * a handle that swings behind the eye.
 */
export function DragHandles({ draggedBy, onHandleMove, onHandleRelease, ...svg }: DragHandlesProps): ReactNode {
  const end = (event: PointerEvent): void => {
    if (draggedBy !== event.pointerId) return;
    event.stopPropagation();
    onHandleRelease();
  };
  return (
    <svg
      className="kor-drag-handles"
      role="img"
      data-dragging={draggedBy === undefined ? undefined : ""}
      onPointerMove={(event) => {
        // What lies under a handle isn't pointed at.
        event.stopPropagation();
        if (draggedBy === event.pointerId) onHandleMove(event);
      }}
      onPointerUp={end}
      onPointerCancel={end}
      onLostPointerCapture={end}
      {...svg}
    />
  );
}
