/*
 * Draws a row of tabs whose chosen one the parent holds, as it does what each tab shows. A click
 * reports the tab through `onChange`; a key that leads to another tab moves the focus there and
 * reports it at once.
 */
import type { KeyboardEvent, ReactNode } from "react";

import { wrappedMove } from "../focus.ts";

import "./segmented-control.css";

interface TabsProps<Value> {
  readonly "aria-label": string;
  readonly value: Value;
  readonly options: readonly { readonly value: Value; readonly label: string }[];
  readonly onChange: (value: Value) => void;
}

/** Chooses which part of a panel is shown. */
export function Tabs<Value extends string>({ value, options, onChange, ...list }: TabsProps<Value>): ReactNode {
  const takeKey = (event: KeyboardEvent): void => {
    // `value` has to be one of the options: the keys start from it, and its tab is the only one
    // that Tab can reach.
    const at = options.findIndex((option) => option.value === value);
    const to = wrappedMove(event.key, at, options.length, true);
    const option = to === undefined ? undefined : options[to];
    if (!option) return;
    event.preventDefault();
    // The tabs are rendered in the order of `options`, so the same index finds the button. The
    // focus has to be moved by hand, since a new `tabIndex` alone doesn't move it.
    event.currentTarget.querySelectorAll<HTMLElement>("[role=tab]")[options.indexOf(option)]?.focus();
    onChange(option.value);
  };
  return (
    // oxlint-disable-next-line jsx-a11y/interactive-supports-focus -- its tabs take the focus
    <div {...list} role="tablist" data-segmented="" data-fill="" onKeyDown={takeKey}>
      {options.map((option) => (
        <button
          key={option.value}
          type="button"
          className="ov-segment"
          role="tab"
          aria-selected={option.value === value}
          tabIndex={option.value === value ? 0 : -1}
          onClick={() => onChange(option.value)}
        >
          {option.label}
        </button>
      ))}
    </div>
  );
}
