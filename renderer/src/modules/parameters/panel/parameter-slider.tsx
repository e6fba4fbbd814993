/*
 * Turns slider movement into previews of one parameter and ends each gesture as a commit or a
 * cancel. Position changes start or continue a preview; pointer release, release of a moving key
 * or blur commits it, while Escape, pointercancel or unmounting drops it. The gesture ref carries
 * the state between these events, so that a preview is ended once however many of them follow.
 */
import { useEffect, useEffectEvent, useRef, type ReactNode } from "react";

import { formatParameterValue } from "#foundation/model/parameters/number-text.ts";
import type { Parameter } from "#foundation/model/parameters/parameter.ts";
import { formatRounded } from "#interface/kit/fields/number-text.ts";
import { Slider } from "#interface/kit/fields/slider.tsx";
import { useEscapeHandler } from "#interface/kit/layers/escape-chain.ts";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";

import type { ParameterOutcome } from "../parameters-slice.ts";

import { parameterActions } from "./parameter-actions.ts";
import { snapSliderValue } from "./slider-steps.ts";

interface ParameterSliderProps {
  readonly parameter: Parameter;
  readonly value: number;
  readonly min: number;
  readonly max: number;
  readonly step: number;
  readonly isPending: boolean;
  readonly report: (outcome: ParameterOutcome | null) => void;
}

const MOVING_KEYS = /^(?:Arrow|Home$|End$|Page)/u;

/** The model follows the slider; letting go makes one step of undo, and Escape none. */
export function ParameterSlider({ parameter, value, min, max, step, ...props }: ParameterSliderProps): ReactNode {
  // A ref, since the handlers must see changes at once and none needs a render. isUnderWay means a
  // preview is not yet ended, isHeld that the pointer is down, isEscaped that Escape came while it
  // was held.
  const gesture = useRef({ isUnderWay: false, isHeld: false, isEscaped: false });
  const end = (commit: boolean): void => {
    // A pointer release may be followed by blur; the first call clears the flag and later ones do
    // nothing.
    if (!gesture.current.isUnderWay) return;
    gesture.current.isUnderWay = false;
    void parameterActions().endParameterPreview(commit).then(props.report);
  };
  // An effect event lets listeners added once use the latest props. After Escape the preview has
  // already ended, so the release only resets the flags.
  const release = useEffectEvent(({ type }: PointerEvent) => {
    if (!gesture.current.isHeld) return;
    Object.assign(gesture.current, { isHeld: false, isEscaped: false });
    end(type === "pointerup");
  });
  const abandon = useEffectEvent(() => end(false));
  useEffect(() => {
    const listening = new AbortController();
    // Listening on the window in the capture phase also hears a release outside the slider.
    for (const type of ["pointerup", "pointercancel"] as const) {
      window.addEventListener(type, (event) => release(event), { capture: true, signal: listening.signal });
    }
    return () => {
      listening.abort();
      abandon();
    };
  }, []);
  // With the keyboard isHeld is false, so after Escape the next arrow key can start a new preview
  // at once.
  useEscapeHandler(
    "fieldRevert",
    () => {
      if (!gesture.current.isUnderWay) return false;
      // The browser goes on reporting for as long as the knob is held.
      gesture.current.isEscaped = gesture.current.isHeld;
      return end(false);
    },
    // Before the slider itself, which would preview the former value.
    { order: 1 },
  );
  // The knob is clamped but its text is not: a value of 12 in a range of 0 to 10 puts the knob at
  // 10 and is still described as 12.
  return (
    <div className={rightStackClasses.line}>
      <span className="ov-hint">{formatRounded(min, 4)}</span>
      <Slider
        aria-label={`${parameter.name} slider`}
        aria-busy={props.isPending || undefined}
        {...{ min, max, step }}
        value={Math.min(max, Math.max(min, value))}
        valueText={formatParameterValue(value, parameter.unit)}
        onValueChange={(position) => {
          if (gesture.current.isEscaped) return;
          gesture.current.isUnderWay = true;
          parameterActions().previewParameterValue(parameter.id, snapSliderValue(position, min, max, step));
        }}
        onPointerDown={() => (gesture.current.isHeld = true)}
        onKeyUp={({ key }) => MOVING_KEYS.test(key) && end(true)}
        onBlur={() => end(true)}
      />
      <span className="ov-hint">{formatRounded(max, 4)}</span>
    </div>
  );
}
