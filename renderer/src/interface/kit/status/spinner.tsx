/*
 * Shows that work goes on, either at once or after a delay that a hook counts from the mount.
 */
import { useEffect, useState, type ReactNode } from "react";

import "./spinner.css";

interface SpinnerProps {
  readonly label?: string | undefined;
  readonly size?: "small" | "medium";
}

const MIN_DELAY_MS = 300;

export const Spinner = ({ label = "Working", size = "medium" }: SpinnerProps): ReactNode => (
  <span className="ov-spinner" role="status" aria-label={label} data-size={size} />
);

/** Work that ends quickly doesn't flicker: true only when it has taken a while. */
export function useIsSlow(delay = MIN_DELAY_MS): boolean {
  // Holds the delay that ran out, not a flag: when the delay changes, the comparison below turns
  // false without a reset.
  const [waited, setWaited] = useState<number | null>(null);
  useEffect(() => {
    // Delays under 300 ms are raised to it.
    const timer = setTimeout(() => setWaited(delay), Math.max(MIN_DELAY_MS, delay));
    return () => clearTimeout(timer);
  }, [delay]);
  return waited === delay;
}

export const DelayedSpinner = ({ delay, ...spinner }: SpinnerProps & { readonly delay?: number }): ReactNode =>
  useIsSlow(delay) && <Spinner {...spinner} />;
