/*
 * Renders a panel that follows the pointer while its header is dragged. A press stores the grip,
 * moves turn it into a temporary position, and the loss of the pointer capture reports the last
 * one through `onMoved`. The caller owns the lasting position and has to pass it back, or the
 * panel returns to where it was.
 */
import GripVertical from "lucide-react/icons/grip-vertical";
import { useRef, useState, type PointerEvent, type ReactNode, type SyntheticEvent } from "react";

import { clamp } from "#foundation/basics/math/clamp.ts";

import { Tooltip } from "../layers/tooltip.tsx";

import { rightStackClasses } from "./panel-classes.ts";
import { usePublishedMeasure } from "./published-measure.ts";

/** Of the panel's upper left corner in the window. */
interface PanelPosition {
  readonly x: number;
  readonly y: number;
}

interface FloatingPanelProps {
  readonly title: string;
  /** Buttons at the right of the header. */
  readonly actions: ReactNode;
  /** Null for its automatic place. */
  readonly position: PanelPosition | null;
  /**
   * Called once at the end of a drag, or with null on a double-click on the header.
   */
  readonly onMoved: (position: PanelPosition | null) => void;
  readonly children: ReactNode;
}

const isOnButton = ({ target }: SyntheticEvent): boolean => target instanceof Element && !!target.closest("button");

/** A panel over the view that the user can drag by its header. */
export function FloatingPanel({ title, actions, position, onMoved, children }: FloatingPanelProps): ReactNode {
  const root = useRef<HTMLElement>(null);
  // The panel's box when the drag began, and the pointer's offset from its upper left corner. Null
  // between drags.
  const grip = useRef<{ readonly box: DOMRect; readonly x: number; readonly y: number }>(null);
  const [dragged, setDragged] = useState<PanelPosition | null>(null);
  usePublishedMeasure(root, "--kor-floating-h", "height");

  function begin(event: PointerEvent): void {
    if (!root.current || event.button !== 0 || isOnButton(event)) return;
    const box = root.current.getBoundingClientRect();
    grip.current = { box, x: event.clientX - box.left, y: event.clientY - box.top };
    // Moves keep coming when the pointer leaves the header, and `end` runs when the capture is
    // lost, be it by release or by cancellation.
    event.currentTarget.setPointerCapture(event.pointerId);
  }

  function move({ clientX, clientY }: PointerEvent): void {
    if (!grip.current) return;
    const { box, x, y } = grip.current;
    // Keeps the panel inside the window: 300 px wide in a window of 1000 and gripped at 40, a
    // pointer at 900 gives 860, cut to 700. A panel larger than the window stays at 0.
    setDragged({
      x: clamp(clientX - x, 0, Math.max(0, window.innerWidth - box.width)),
      y: clamp(clientY - y, 0, Math.max(0, window.innerHeight - box.height)),
    });
  }

  function end(): void {
    grip.current = null;
    // A press without a move has no position to report, so a plain click leaves an automatic place
    // automatic.
    if (dragged) onMoved(dragged);
    setDragged(null);
  }

  const place = dragged ?? position;
  const style: Record<string, string> = place ? { "--x": `${place.x}px`, "--y": `${place.y}px` } : {};
  return (
    <section
      ref={root}
      aria-label={title}
      className={rightStackClasses.root}
      data-chrome="floating"
      data-placed={place ? "" : undefined}
      style={style}
    >
      <div
        className={rightStackClasses.header}
        data-grip=""
        onPointerDown={begin}
        onPointerMove={move}
        onLostPointerCapture={end}
        onDoubleClick={(event) => isOnButton(event) || onMoved(null)}
      >
        <Tooltip content="Drag to move; double-click to return it to its automatic place" contents>
          <span className={`kor-panel-title ${rightStackClasses.headerSpacer}`}>
            <GripVertical size={15} />
            {title}
          </span>
        </Tooltip>
        {actions}
      </div>
      <div className={rightStackClasses.body}>{children}</div>
    </section>
  );
}
