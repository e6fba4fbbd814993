/*
 * Lays out a select beside its label and hands the chosen value, rather than the event, to
 * `onChoose`.
 */
import type { ReactNode } from "react";

import { historyCardClasses } from "../panels/panel-classes.ts";

import type { SelectOption } from "./select-options.ts";
import { Select } from "./select.tsx";

interface LabelledSelectProps<Value extends string> {
  readonly label: string;
  /**
   * Names the select for screen readers, since the visible label is a plain span that isn't tied
   * to it.
   */
  readonly ariaLabel: string;
  readonly options: readonly SelectOption<Value>[];
  readonly value: Value;
  readonly onChoose: (value: Value) => void;
}

/** A choice with its label in the label column of cards. */
export const LabelledSelect = <Value extends string>({
  label,
  ariaLabel,
  onChoose,
  ...select
}: LabelledSelectProps<Value>): ReactNode => (
  <div className={historyCardClasses.param}>
    <span>{label}</span>
    <Select aria-label={ariaLabel} {...select} onChange={({ target }) => onChoose(target.value)} />
  </div>
);
