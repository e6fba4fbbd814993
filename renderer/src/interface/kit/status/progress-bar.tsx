/*
 * Draws a bar for a known share of the work, or only a label and a track while the share is
 * unknown.
 */
import type { ReactNode } from "react";

import "./progress-bar.css";

interface ProgressBarProps {
  /** From 0 to 1. */
  readonly value?: number;
  readonly ariaLabel?: string;
  readonly indeterminate?: boolean;
  readonly indeterminateLabel?: string;
  /** Only the track, without the percentage. */
  readonly bare?: boolean;
}

export function ProgressBar(props: ProgressBarProps): ReactNode {
  const { value = 0, ariaLabel = "", indeterminate = false, indeterminateLabel = "Working…", bare = false } = props;
  // NaN counts as 0 and the rest is clamped: 0.456 gives 46, 1.7 gives 100. Undefined means
  // indeterminate and leaves out aria-valuenow, the width and the figure.
  const percent = indeterminate ? undefined : Math.round(100 * Math.min(1, Math.max(0, value || 0)));
  return (
    <span
      className="ov-progress"
      role="progressbar"
      aria-label={ariaLabel.trim() || indeterminateLabel}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={percent}
    >
      <span className="ov-progress-track">
        <span style={percent === undefined ? undefined : { width: `${percent}%` }} />
      </span>
      {!bare && (percent === undefined ? indeterminateLabel : `${percent}%`)}
    </span>
  );
}
