/*
 * Draws a row of buttons as a radio group whose chosen value the parent holds. Nothing is stored
 * here, so a choice shows only once the parent passes the new `value` back. Clicks and keys both
 * end in `onChange`; the list of enabled segments decides where keys lead and which single segment
 * Tab reaches.
 */
import type { CSSProperties, KeyboardEvent, ReactNode } from "react";

import { blurAfterPointerClick, wrappedMove } from "../focus.ts";
import { Tooltip } from "../layers/tooltip.tsx";

import "./segmented-control.css";

interface Segment<Value> {
  readonly value: Value;
  readonly label: ReactNode;
  readonly ariaLabel?: string | undefined;
  readonly tip?: string | undefined;
  readonly disabled?: boolean | undefined;
}

interface SegmentedControlProps<Value> {
  readonly value: Value;
  readonly options: readonly Segment<Value>[];
  readonly onChange: (value: Value) => void;
  /** The segments share the full width. */
  readonly fill?: boolean;
  /** A click on the chosen segment counts too. */
  readonly repeats?: boolean | undefined;
  readonly disabled?: boolean | undefined;
  readonly id?: string;
  readonly "aria-label"?: string;
  readonly "aria-labelledby"?: string;
}

export function SegmentedControl<Value extends string | number>(props: SegmentedControlProps<Value>): ReactNode {
  const { value, options, onChange, fill = false, repeats = false, disabled = false, ...group } = props;
  const enabled = disabled ? [] : options.filter((option) => !option.disabled);
  // An index into `enabled`, not into `options`. When the chosen value is disabled or not offered,
  // `findIndex` gives -1 and the first enabled segment stands in, so Tab can still enter the
  // group.
  const at = Math.max(
    0,
    enabled.findIndex((option) => option.value === value),
  );
  const choose = (option: Segment<Value>): void => {
    if (option.value !== value) onChange(option.value);
  };
  const takeKey = (event: KeyboardEvent): void => {
    const to = wrappedMove(event.key, at, enabled.length, true);
    const option = to === undefined ? undefined : enabled[to];
    if (!option) return;
    event.preventDefault();
    // The buttons include the disabled ones, so the position comes from `options`. With A, a
    // disabled B and C, the move to C is 1 in `enabled` but button 2 here.
    event.currentTarget.querySelectorAll<HTMLElement>("[role=radio]")[options.indexOf(option)]?.focus();
    choose(option);
  };
  const style: CSSProperties & Record<`--${string}`, number> = { "--ov-segmented-count": options.length };
  return (
    // oxlint-disable-next-line jsx-a11y/interactive-supports-focus -- its segments take the focus
    <div {...group} role="radiogroup" data-segmented="" data-fill={fill || undefined} style={style} onKeyDown={takeKey}>
      {options.map((option) => (
        <Tooltip key={option.value} content={option.tip} describeDisabled contents>
          <button
            type="button"
            className="ov-segment"
            role="radio"
            aria-checked={option.value === value}
            aria-label={option.ariaLabel}
            disabled={!enabled.includes(option)}
            tabIndex={option === enabled[at] ? 0 : -1}
            onClick={(event) => {
              if (repeats) onChange(option.value);
              else choose(option);
              blurAfterPointerClick(event);
            }}
          >
            {option.label}
          </button>
        </Tooltip>
      ))}
    </div>
  );
}
