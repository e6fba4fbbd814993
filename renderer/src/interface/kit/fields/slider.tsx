/*
 * Wraps a native range input and adds a way back: Escape during a pointer drag restores the value
 * from before the grab. The grip state runs from pointer down to release, arms the Escape handler
 * and, once escaped, mutes the browser's further changes. The shown value is the caller's if
 * given, else the component's own.
 */
import { useState, type ComponentProps, type CSSProperties, type KeyboardEvent, type ReactNode } from "react";

import { classNames } from "../class-names.ts";
import { useEscapeHandler } from "../layers/escape-chain.ts";

import { stepped } from "./number-text.ts";

import "./slider.css";

interface SliderProps extends Omit<ComponentProps<"input">, "type"> {
  readonly min?: number;
  readonly max?: number;
  readonly step?: number;
  readonly value?: number;
  readonly defaultValue?: number;
  /** The value as it is spoken. */
  readonly valueText?: string;
  readonly onValueChange?: (value: number) => void;
}

const DIRECTIONS: Readonly<Record<string, number>> = { ArrowRight: 1, ArrowUp: 1, ArrowLeft: -1, ArrowDown: -1 };

/** The knob while a pointer holds it. */
interface Grip {
  /**
   * The value shown at pointer down, before the press itself moves the knob, so Escape also undoes
   * a click on the track.
   */
  readonly from: number;
  readonly isEscaped: boolean;
}

/** Escape takes the knob back to where it was grabbed. */
export function Slider(props: SliderProps): ReactNode {
  const {
    min = 0,
    max = 100,
    step = 1,
    value,
    defaultValue = (min + max) / 2,
    valueText,
    onValueChange,
    ...input
  } = props;
  const [ownValue, setOwnValue] = useState(defaultValue);
  const [grip, setGrip] = useState<Grip | null>(null);
  const change = (next: number): void => {
    setOwnValue(next);
    onValueChange?.(next);
  };
  useEscapeHandler(
    // Before the panel around it, which may close on Escape.
    "fieldRevert",
    () => {
      if (!grip) return false;
      // The grip is marked, not cleared: with no grip, the next move of the still pressed pointer
      // would change the value again.
      setGrip({ ...grip, isEscaped: true });
      change(grip.from);
      return true;
    },
    { active: grip !== null },
  );
  const takeKey = (event: KeyboardEvent<HTMLInputElement>): void => {
    input.onKeyDown?.(event);
    // Without a value from the caller the browser handles the keys itself. A caller's handler can
    // also claim a key by preventing its default.
    if (value === undefined || event.defaultPrevented) return;
    const direction = DIRECTIONS[event.key];
    // Counts from the passed value, not from the input's own. At 98 with step 5 and max 100,
    // ArrowUp gives 103, which is cut to 100 below.
    const next = direction ? stepped(value, direction, step) : { Home: min, End: max }[event.key];
    if (next === undefined) return;
    event.preventDefault();
    onValueChange?.(Math.min(max, Math.max(min, next)));
  };
  // The filled share for the stylesheet: 30 between 20 and 60 gives 10 / 40 = 0.25. When min
  // equals max and the value too, 0 / 0 is NaN, and the fallback makes it 0.
  const style: CSSProperties & Record<`--${string}`, number> = {
    ...input.style,
    "--filled": ((value ?? ownValue) - min) / (max - min) || 0,
  };
  return (
    <input
      type="range"
      aria-valuetext={valueText}
      {...input}
      {...{ min, max, step, style }}
      className={classNames("ov-slider", input.className)}
      value={value ?? ownValue}
      onKeyDown={takeKey}
      onPointerDown={(event) => {
        setGrip({ from: value ?? ownValue, isEscaped: false });
        input.onPointerDown?.(event);
      }}
      onLostPointerCapture={() => setGrip(null)}
      onPointerUp={(event) => {
        setGrip(null);
        input.onPointerUp?.(event);
      }}
      onChange={(event) => {
        // The browser goes on reporting for as long as the knob is held.
        if (grip?.isEscaped) return;
        input.onChange?.(event);
        change(Number(event.currentTarget.value));
      }}
    />
  );
}
