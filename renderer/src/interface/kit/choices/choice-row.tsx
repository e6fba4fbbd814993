import type { ReactNode } from "react";

import { FormRow } from "../fields/form.tsx";

import type { SelectOption } from "./select-options.ts";
import { Select } from "./select.tsx";

export interface Choice<Value> {
  readonly value: Value;
  readonly onChange: (value: Value) => void;
}

interface ChoiceRowProps<Value extends string> extends Choice<Value> {
  readonly label: string;
  /** What the control is called where its row can't be seen. */
  readonly name: string;
  readonly options: readonly SelectOption<Value>[];
}

/** Shows the description of what is chosen under its label. */
export const ChoiceRow = <Value extends string>({
  label,
  name,
  options,
  value,
  onChange,
}: ChoiceRowProps<Value>): ReactNode => (
  <FormRow label={label} hint={options.find((option) => option.value === value)?.description}>
    <Select aria-label={name} options={options} value={value} onChange={({ target }) => onChange(target.value)} />
  </FormRow>
);
