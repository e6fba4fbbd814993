import type { ComponentProps, ReactNode } from "react";

import { classNames } from "../class-names.ts";
import { DelayedSpinner } from "../status/spinner.tsx";

import "./button.css";

export interface ButtonProps extends ComponentProps<"button"> {
  /** One primary for each surface; danger is for dialogs. */
  readonly variant?: "primary" | "secondary" | "quiet" | "danger";
  readonly size?: "small" | "medium" | "large";
  readonly loading?: boolean;
  readonly loadingLabel?: string;
  readonly pressed?: boolean | undefined;
  readonly icon?: ReactNode;
}

export const Button = ({
  variant = "secondary",
  size = "medium",
  loading = false,
  loadingLabel = "Working",
  pressed,
  icon,
  disabled,
  className,
  children,
  ...button
}: ButtonProps): ReactNode => (
  <button
    type="button"
    {...button}
    className={classNames("ov-button", className)}
    disabled={disabled || loading}
    aria-busy={loading || undefined}
    aria-pressed={pressed ?? button["aria-pressed"]}
    data-variant={variant}
    data-size={size}
  >
    {loading ? <DelayedSpinner label={loadingLabel} size="small" /> : icon}
    {children}
  </button>
);
