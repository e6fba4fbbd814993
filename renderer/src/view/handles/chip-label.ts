import type { ValueChip, ViewLabel } from "./tool-view.ts";

/** The label that shows a handle's value, and gives the handle what is typed into it. */
export function chipLabel(
  chip: ValueChip,
  apply: (handle: string, value: number, isFree: boolean) => unknown,
): ViewLabel {
  const { handle, label, prefix, unit, value, at, pointing, knob } = chip;
  const shown = {
    key: handle,
    label,
    unit,
    value,
    at,
    ...(pointing && { pointing }),
    ...(knob && { knob }),
    commit: (typed: number) => void apply(handle, typed, false),
  };
  return prefix === undefined ? shown : { ...shown, prefix };
}
