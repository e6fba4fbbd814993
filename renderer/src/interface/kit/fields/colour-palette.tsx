import type { KeyboardEvent, ReactNode } from "react";

import { Tooltip } from "../layers/tooltip.tsx";

import "./colour-palette.css";

const COLUMNS = 6;
const STEPS: Readonly<Record<string, number>> = {
  ArrowLeft: -1,
  ArrowRight: 1,
  ArrowUp: -COLUMNS,
  ArrowDown: COLUMNS,
};

function takeKey(event: KeyboardEvent): void {
  const step = STEPS[event.key];
  if (step === undefined) return;
  event.preventDefault();
  const swatches = [...event.currentTarget.querySelectorAll<HTMLElement>("[role=option]")];
  swatches[swatches.findIndex((swatch) => swatch === event.target) + step]?.focus();
}

interface ColourPaletteProps {
  readonly "aria-label": string;
  readonly colours: readonly { readonly name: string; readonly color: string }[];
  /** Null when it is none of them. */
  readonly value: string | null;
  /** Circles instead of squares. */
  readonly round?: boolean;
  /** Before the spoken name of each. */
  readonly spokenPrefix?: string;
  readonly onPick: (color: string) => void;
}

/** A few colours to choose from, in two rows; the arrow keys lead from one to the next. */
export function ColourPalette({
  colours,
  value,
  round,
  spokenPrefix = "",
  onPick,
  ...list
}: ColourPaletteProps): ReactNode {
  const chosen = colours.findIndex(({ color }) => color === value);
  return (
    // oxlint-disable-next-line jsx-a11y/interactive-supports-focus -- its colours take the focus
    <div {...list} className="ov-palette" role="listbox" data-round={round || undefined} onKeyDown={takeKey}>
      {colours.map(({ name, color }, index) => (
        <Tooltip key={color} content={name} contents>
          <button
            type="button"
            role="option"
            aria-label={`${spokenPrefix}${name}`}
            aria-selected={index === chosen}
            tabIndex={index === Math.max(0, chosen) ? 0 : -1}
            style={{ background: color }}
            onClick={() => onPick(color)}
          />
        </Tooltip>
      ))}
    </div>
  );
}
