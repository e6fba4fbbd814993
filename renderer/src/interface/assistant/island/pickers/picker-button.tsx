import ChevronDown from "lucide-react/icons/chevron-down";
import { useRef, useState, type ReactNode } from "react";

import { Button } from "#interface/kit/buttons/button.tsx";
import { classNames } from "#interface/kit/class-names.ts";
import { anchorRect } from "#interface/kit/layers/follow-anchor.ts";
import { Tooltip } from "#interface/kit/layers/tooltip.tsx";
import { Menu } from "#interface/kit/menus/menu.tsx";
import { spokenName } from "#interface/kit/spoken-name.ts";

interface PickerButtonProps {
  readonly label: string;
  readonly tip: string;
  readonly icon: ReactNode;
  readonly text?: string;
  /** Its text may be cut off. */
  readonly shrinks?: boolean;
  readonly menuLabel: string;
  /** Takes its place for a while, and that of its menu, which is there again afterwards if nothing has closed it. */
  readonly field?: ReactNode;
  /** The entries of the menu. */
  readonly children: ReactNode;
}

/** A choice of the composer: a button with a menu above it. */
export function PickerButton(props: PickerButtonProps): ReactNode {
  const { label, tip, icon, text, shrinks, menuLabel, field, children } = props;
  const [isOpen, setIsOpen] = useState(false);
  const button = useRef<HTMLButtonElement>(null);
  if (field) {
    return (
      // Who goes on elsewhere is done with the menu as well.
      <div
        role="none"
        style={{ display: "contents" }}
        onBlur={({ relatedTarget }) => relatedTarget && setIsOpen(false)}
      >
        {field}
      </div>
    );
  }
  return (
    <>
      <Tooltip content={isOpen ? null : tip} side="top" describeDisabled contents>
        <Button
          ref={button}
          variant="quiet"
          size="small"
          className={classNames("kor-chat-picker", shrinks && "kor-chat-picker-wide")}
          aria-label={text === undefined ? label : spokenName(text, label)}
          aria-haspopup="menu"
          aria-expanded={isOpen}
          icon={icon}
          // The prompt keeps the focus, and has it again after a choice.
          onMouseDown={(event) => event.preventDefault()}
          onClick={() => setIsOpen(!isOpen)}
        >
          {text !== undefined && <span className="ov-truncate">{text}</span>}
          <ChevronDown size={12} />
        </Button>
      </Tooltip>
      {isOpen && (
        <Menu
          ariaLabel={menuLabel}
          className="kor-chat-menu"
          triggerRef={button}
          placement={{ anchor: () => anchorRect(button.current), side: "top", gap: 6 }}
          onClose={() => setIsOpen(false)}
        >
          {children}
        </Menu>
      )}
    </>
  );
}

/** A sentence among the entries. */
export const MenuNote = ({ children }: { readonly children: ReactNode }): ReactNode => (
  <div className="kor-chat-menu-note">{children}</div>
);
