import type { ComponentProps, ReactNode } from "react";

import { classNames } from "../class-names.ts";
import { Tooltip } from "../layers/tooltip.tsx";
import { spokenName } from "../spoken-name.ts";
import type { StateTone } from "../status/tone.ts";

import "./chrome-button.css";

/** The label beside the icon, under it, or only in the tooltip. */
export type ChromeLayout = "row" | "stack" | "icon";

interface ChromeButtonProps extends Omit<ComponentProps<"button">, "children"> {
  /** At 18 px. */
  readonly icon: ReactNode;
  readonly label: string;
  /** Quiet text at the end of a row, such as a key. */
  readonly detail?: string | undefined;
  readonly layout?: ChromeLayout;
  readonly tone?: "default" | "primary" | "danger";
  readonly current?: boolean;
  readonly pressed?: boolean | undefined;
  readonly tip?: string | undefined;
  readonly badge?: string | number | undefined;
  /** How the thing behind it stands. */
  readonly dot?: StateTone | undefined;
  readonly mirrored?: boolean;
}

/** A longer one may be cut off in a column, so its tooltip may repeat it. */
const MAX_WHOLE_LABEL = 18;

/** The button of the bars, columns and clusters around the view. */
export function ChromeButton(props: ChromeButtonProps): ReactNode {
  const {
    icon,
    label,
    detail,
    layout = "row",
    tone = "default",
    current,
    pressed,
    tip,
    badge,
    dot,
    mirrored,
    ...button
  } = props;
  return (
    <Tooltip
      content={layout === "icon" ? (tip ?? label) : (tip !== label || label.length > MAX_WHOLE_LABEL) && tip}
      describeDisabled
      contents
    >
      <button
        type="button"
        aria-pressed={pressed}
        // oxlint-disable-next-line jsx-a11y/role-supports-aria-props -- every role takes a description
        aria-description={[badge, detail].filter(Boolean).join(", ") || undefined}
        {...button}
        aria-label={layout === "icon" ? (button["aria-label"] ?? label) : spokenName(label, button["aria-label"])}
        className={classNames("ov-chrome-button", button.className)}
        data-chrome-button={layout}
        data-tone={tone === "default" ? undefined : tone}
        data-current={current || pressed || undefined}
        data-mirrored={mirrored || undefined}
      >
        <span className="ov-chrome-well">
          {icon}
          {Boolean(badge) && <span className="ov-chrome-badge" data-text={badge} />}
          {dot && <span className="ov-chrome-dot" data-state-tone={dot} />}
        </span>
        {layout !== "icon" && <span className="ov-chrome-label">{label}</span>}
        {layout === "row" && Boolean(detail) && <span className="ov-chrome-detail" data-text={detail} />}
      </button>
    </Tooltip>
  );
}

interface ChromeGroupProps extends ComponentProps<"div"> {
  readonly vertical?: boolean;
}

/** Chrome buttons on one surface, 2 px apart. */
export const ChromeGroup = ({ vertical, className, ...group }: ChromeGroupProps): ReactNode => (
  <div
    role="group"
    {...group}
    className={classNames("ov-surface ov-chrome-group", className)}
    data-vertical={vertical || undefined}
  />
);

/** Takes 13 px with the gaps around it. */
export const ChromeSeparator = (): ReactNode => <span className="ov-chrome-separator" />;
