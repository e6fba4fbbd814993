import type { ReactNode } from "react";

import "./box-select-chip.css";

interface BoxFilter {
  /** The key that chooses it. */
  readonly key: string;
  readonly label: string;
  readonly active: boolean;
}

interface BoxSelectChipProps {
  /** Where the drag started and where it is, in pixels of the element around. */
  readonly x0: number;
  readonly y0: number;
  readonly x1: number;
  readonly y1: number;
  /** "window" takes what lies wholly inside, "crossing" all that it touches. */
  readonly mode: "window" | "crossing";
  readonly filterLabel: string;
  readonly filters: readonly BoxFilter[];
  readonly hint?: string;
  /** Lets the filters be tapped. */
  readonly onFilter?: (index: number) => void;
}

const MARGIN_PX = 8;
const STRIP_HEIGHT_PX = 34;
/** With filters that a finger can hit. */
const TOUCH_STRIP_HEIGHT_PX = 50;

/** The rectangle of a box selection, and what it selects. */
export function BoxSelectChip(props: BoxSelectChipProps): ReactNode {
  const { x0, y0, x1, y1, mode, filterLabel, filters, hint, onFilter } = props;
  const name = mode === "window" ? "Window selection: fully enclosed" : "Crossing selection: touched";
  const [left, top] = [Math.min(x0, x1), Math.min(y0, y1)];
  return (
    <output
      className="kor-box-layer"
      data-box-mode={mode}
      aria-label={[name, filterLabel, hint].filter(Boolean).join(", ")}
    >
      <span className="kor-box" style={{ left, top, width: Math.abs(x1 - x0), height: Math.abs(y1 - y0) }} />
      <span
        className="kor-box-strip"
        // Above the box, but never outside the view.
        style={{
          top: Math.max(MARGIN_PX, top - (onFilter ? TOUCH_STRIP_HEIGHT_PX : STRIP_HEIGHT_PX)),
          translate: `clamp(0px, ${left - MARGIN_PX}px, calc(100cqw - 100% - ${2 * MARGIN_PX}px))`,
        }}
      >
        {mode === "window" ? "Inside" : "Touching"}
        {filters.map(({ key, label, active }, index) =>
          onFilter ? (
            <button
              key={key}
              type="button"
              aria-pressed={active}
              data-active={active}
              // The finger that draws the box is still down, so no click will come.
              onPointerDown={(event) => {
                event.stopPropagation();
                onFilter(index);
              }}
              onClick={() => onFilter(index)}
            >
              {label}
            </button>
          ) : (
            <span key={key} data-active={active}>
              {label}
              <kbd>{key}</kbd>
            </span>
          ),
        )}
      </span>
    </output>
  );
}
