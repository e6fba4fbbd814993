/*
 * Shows a message with an icon for its tone, an optional action and, given onDismiss, a button and
 * a timer that both call it. It keeps no state about being visible: the owner removes it when
 * onDismiss is called. Its styles place it, and useKeepInViewport only corrects that near the
 * edges.
 */
import CircleAlert from "lucide-react/icons/circle-alert";
import CircleCheck from "lucide-react/icons/circle-check";
import Info from "lucide-react/icons/info";
import TriangleAlert from "lucide-react/icons/triangle-alert";
import X from "lucide-react/icons/x";
import { useEffect, useEffectEvent, useRef, type ComponentProps, type ReactNode } from "react";

import { Button } from "../buttons/button.tsx";
import { classNames } from "../class-names.ts";

import { useKeepInViewport } from "./follow-anchor.ts";

import "./toast.css";

const TONE_ICONS = { info: Info, success: CircleCheck, warning: TriangleAlert, error: CircleAlert };

interface ToastProps extends Omit<ComponentProps<"div">, "ref"> {
  readonly tone?: keyof typeof TONE_ICONS;
  readonly action?: ReactNode;
  /** Without it the toast stays until its owner removes it. */
  readonly onDismiss?: (() => void) | undefined;
  readonly dismissLabel?: string;
  /** In milliseconds. */
  readonly autoDismiss?: number | false;
}

/** A passing message. Its owner places it, and gives each new message a new key so that its time starts again. */
export function Toast(props: ToastProps): ReactNode {
  // The rest in box is spread after role and aria-live, so a caller can replace those, but before
  // data-tone and data-floating, which stay.
  const { tone = "info", action, onDismiss, dismissLabel = "Dismiss", autoDismiss = 5000, children, ...box } = props;
  const toast = useRef<HTMLDivElement>(null);
  useKeepInViewport(toast);
  // Calls the newest onDismiss without being a dependency of the effect, so an owner that passes a
  // new function at each render doesn't restart the 5 seconds.
  const dismiss = useEffectEvent(() => onDismiss?.());
  const lifetime = onDismiss ? autoDismiss : false;
  useEffect(() => {
    if (lifetime === false) return;
    // A lifetime of 0 or less dismisses as soon as timers run; only false turns the timer off.
    const timer = setTimeout(() => dismiss(), Math.max(0, lifetime));
    return () => clearTimeout(timer);
  }, [lifetime]);
  const ToneIcon = TONE_ICONS[tone];
  return (
    <div
      ref={toast}
      role={tone === "error" ? "alert" : "status"}
      aria-live={tone === "error" ? "assertive" : "polite"}
      {...box}
      className={classNames("ov-surface ov-toast", box.className)}
      data-tone={tone}
      data-floating=""
    >
      <ToneIcon size={18} />
      <span className="ov-toast-text">{children}</span>
      {action}
      {onDismiss && (
        <Button
          variant="quiet"
          className="ov-icon-button"
          aria-label={dismissLabel}
          title="Dismiss"
          icon={<X size={15} />}
          onClick={() => onDismiss()}
        />
      )}
    </div>
  );
}
