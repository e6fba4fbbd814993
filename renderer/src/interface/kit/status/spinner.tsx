import { useEffect, useState, type ReactNode } from "react";

import "./spinner.css";

interface SpinnerProps {
  readonly label?: string;
  readonly size?: "small" | "medium";
}

const MIN_DELAY_MS = 300;

export const Spinner = ({ label = "Working", size = "medium" }: SpinnerProps): ReactNode => (
  <span className="ov-spinner" role="status" aria-label={label} data-size={size} />
);

/** Work that ends quickly doesn't flicker. */
export function DelayedSpinner({
  delay = MIN_DELAY_MS,
  ...spinner
}: SpinnerProps & { readonly delay?: number }): ReactNode {
  const [waited, setWaited] = useState<number | null>(null);
  useEffect(() => {
    const timer = setTimeout(() => setWaited(delay), Math.max(MIN_DELAY_MS, delay));
    return () => clearTimeout(timer);
  }, [delay]);
  return waited === delay && <Spinner {...spinner} />;
}
