/*
 * Draws a small notice over the view with a button that ends the mode it names. The chip keeps no
 * state: whoever renders it decides when it is there, and a click on the button goes straight to
 * `onTurnOff`. Pointer presses, moves and releases on the chip are handed to `keepToItself`.
 */
import type { ReactNode } from "react";

import { keepToItself } from "#interface/kit/layers/overlay-layer.tsx";
import { Tooltip } from "#interface/kit/layers/tooltip.tsx";

interface SelectThroughChipProps {
  /**
   * Called by the button alone; the shortcut in the texts isn't listened for here.
   */
  readonly onTurnOff: () => void;
}

/** Says that clicks also reach what is hidden. */
export const SelectThroughChip = ({ onTurnOff }: SelectThroughChipProps): ReactNode => (
  <output
    className="kor-view-chip"
    onPointerDown={keepToItself}
    onPointerMove={keepToItself}
    onPointerUp={keepToItself}
  >
    <svg width="14" height="14" fill="none" stroke="currentColor" aria-hidden>
      <path d="M1.500 4.500h7v7h-7zM5.500 4.500v-3h7v7h-4" />
    </svg>
    <Tooltip content="Hidden geometry is pickable" contents>
      <span>Select Through</span>
    </Tooltip>
    <Tooltip content="Turn off (Ctrl+Shift+S)" contents>
      <button type="button" aria-label="Turn off Select Through (Ctrl+Shift+S)" onClick={onTurnOff}>
        <svg width="10" height="10" stroke="currentColor" aria-hidden>
          <path d="m1 1 8 8m0-8-8 8" />
        </svg>
      </button>
    </Tooltip>
  </output>
);
