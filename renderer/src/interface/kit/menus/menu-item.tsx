import Check from "lucide-react/icons/check";
import { use, useState, type ComponentProps, type ReactNode } from "react";

import { classNames } from "../class-names.ts";
import { Tooltip } from "../layers/tooltip.tsx";

import { CloseMenuContext } from "./menu-context.ts";

import "./menu.css";

interface MenuItemProps extends Omit<ComponentProps<"button">, "onSelect"> {
  readonly onSelect?: () => void;
  /** At 15 px. Once one item has an icon or a check mark, all labels of the menu leave room for it. */
  readonly icon?: ReactNode;
  /** Makes it an item that is on or off. */
  readonly checked?: boolean | undefined;
  /** One of several, of which one is `checked`. */
  readonly radio?: boolean;
  /** Quiet text at its end, such as a shortcut. */
  readonly detail?: ReactNode;
  readonly danger?: boolean;
}

/** `title` is its tooltip, also while it is disabled. */
export function MenuItem({
  onSelect,
  icon,
  checked,
  radio,
  detail,
  danger,
  title,
  children,
  ...button
}: MenuItemProps): ReactNode {
  const closeMenu = use(CloseMenuContext);
  const [isFocused, setIsFocused] = useState(false);
  return (
    <Tooltip content={title} side="right" describeDisabled contents>
      <button
        type="button"
        role={checked === undefined ? "menuitem" : radio ? "menuitemradio" : "menuitemcheckbox"}
        aria-checked={checked}
        aria-disabled={button.disabled || undefined}
        // The pointer and the keys move one highlight.
        onPointerMove={({ currentTarget }) => currentTarget.focus({ preventScroll: true })}
        {...button}
        className={classNames("ov-menu-item", button.className)}
        tabIndex={isFocused ? 0 : -1}
        data-focused={isFocused || undefined}
        data-tone={danger ? "danger" : undefined}
        onFocus={(event) => {
          button.onFocus?.(event);
          setIsFocused(true);
        }}
        onBlur={(event) => {
          button.onBlur?.(event);
          setIsFocused(false);
        }}
        onClick={(event) => {
          button.onClick?.(event);
          if (event.defaultPrevented) return;
          onSelect?.();
          closeMenu?.();
        }}
      >
        <span className="ov-menu-mark">{checked ? <Check size={15} /> : icon}</span>
        <span className="ov-menu-label ov-truncate">{children}</span>
        {Boolean(detail) && <span className="ov-menu-detail">{detail}</span>}
      </button>
    </Tooltip>
  );
}
