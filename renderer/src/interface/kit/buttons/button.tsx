/*
 * Draws the kit's basic button, which swaps its icon and label for busy content while `loading` is
 * set. Other button props pass through, but the class, the disabled state and the data attributes
 * are set after them and win.
 */
import type { ComponentProps, ReactNode } from "react";

import { classNames } from "../class-names.ts";
import { Spinner, useIsSlow } from "../status/spinner.tsx";

import "./button.css";

export interface ButtonProps extends ComponentProps<"button"> {
  /** One primary for each surface; danger is for dialogs. */
  readonly variant?: "primary" | "secondary" | "quiet" | "danger";
  readonly size?: "small" | "medium" | "large";
  readonly loading?: boolean;
  /** Stands in the place of the label while it works. */
  readonly loadingLabel?: string;
  /** Can be pressed while it works, which begins anew. */
  readonly restarts?: boolean;
  /**
   * False still counts as given and marks an unpressed toggle; only when absent does a passed
   * `aria-pressed` apply.
   */
  readonly pressed?: boolean | undefined;
  readonly icon?: ReactNode;
}

export const Button = ({
  variant = "secondary",
  size = "medium",
  loading = false,
  loadingLabel,
  restarts = false,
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
    disabled={disabled || (loading && !restarts)}
    aria-busy={loading || undefined}
    aria-pressed={pressed ?? button["aria-pressed"]}
    data-variant={variant}
    data-size={size}
  >
    {loading ? (
      <BusyContent label={loadingLabel}>{children}</BusyContent>
    ) : (
      <>
        {icon}
        {children}
      </>
    )}
  </button>
);

/**
 * Mounted only while loading, so `useIsSlow` starts afresh each time; until it says so, the plain
 * children stay. The spinner has the label too, so the visible copy is hidden from screen readers.
 */
const BusyContent = ({ label, children }: { readonly label?: string | undefined; readonly children: ReactNode }) =>
  useIsSlow() ? (
    <>
      <Spinner label={label} size="small" />
      {label === undefined ? children : <span aria-hidden>{label}</span>}
    </>
  ) : (
    children
  );
