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

const STRIP_HEIGHT_PX = 56;

/** The rectangle of a box selection, and what it selects. */
export function BoxSelectChip(props: BoxSelectChipProps): ReactNode {
  const { x0, y0, x1, y1, mode, filterLabel, filters, hint, onFilter } = props;
  const name = mode === "window" ? "Window selection: fully enclosed" : "Crossing selection: touched";
  return (
    <output
      className="kor-box"
      data-box-mode={mode}
      data-at-top={Math.min(y0, y1) < STRIP_HEIGHT_PX}
      aria-label={[name, filterLabel, hint].filter(Boolean).join(", ")}
      style={{ left: Math.min(x0, x1), top: Math.min(y0, y1), width: Math.abs(x1 - x0), height: Math.abs(y1 - y0) }}
    >
      <span className="kor-box-strip">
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
