/*
 * Pairs a controlled radio input with a drawn dot that mirrors `checked`; without a `label` the
 * frame is a plain span, so the caller must name the input.
 */
import type { ComponentProps, ReactNode } from "react";

import "./choice-box.css";

interface RadioProps extends Omit<ComponentProps<"input">, "type"> {
  readonly label?: ReactNode;
  readonly checked: boolean;
}

export function Radio({ label, checked, ...input }: RadioProps): ReactNode {
  const Frame = label === undefined ? "span" : "label";
  return (
    <Frame className="ov-choice">
      <input type="radio" checked={checked} {...input} />
      <span className="ov-choice-box ov-choice-dot" data-checked={checked} />
      {label}
    </Frame>
  );
}
