/*
 * Draws a checkbox as a real input with a styled box beside it, so keyboard and form behaviour
 * stay the browser's. The caller owns the state, and `title` serves as both tooltip and
 * description.
 */
import Check from "lucide-react/icons/check";
import Minus from "lucide-react/icons/minus";
import type { ComponentProps, ReactNode } from "react";

import { Tooltip } from "../layers/tooltip.tsx";

import "./choice-box.css";

interface CheckboxProps extends Omit<ComponentProps<"input">, "type"> {
  readonly label?: ReactNode;
  readonly checked: boolean;
  readonly indeterminate?: boolean;
}

export function Checkbox({ label, checked, indeterminate = false, title, ...input }: CheckboxProps): ReactNode {
  // A label element makes its text clickable too; without a label a plain span is enough.
  const Frame = label === undefined ? "span" : "label";
  const Mark = indeterminate ? Minus : Check;
  return (
    <Tooltip content={title} contents>
      <Frame className="ov-choice">
        <input
          type="checkbox"
          checked={checked}
          ref={(element) => {
            // HTML has no attribute for this state, so it is set on the element; the inline ref
            // runs again after each render and keeps it current.
            if (element) element.indeterminate = indeterminate;
          }}
          aria-checked={indeterminate ? "mixed" : undefined}
          // oxlint-disable-next-line jsx-a11y/role-supports-aria-props -- every role takes a description
          aria-description={title}
          {...input}
        />
        <span className="ov-choice-box" data-checked={checked} data-indeterminate={indeterminate}>
          {(checked || indeterminate) && <Mark size={12} />}
        </span>
        {label}
      </Frame>
    </Tooltip>
  );
}
