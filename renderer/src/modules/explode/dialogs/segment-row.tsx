/*
 * A labelled form row around a segmented control, shared by the export dialogs.
 */
import type { ReactNode } from "react";

import type { Choice } from "#interface/kit/choices/choice-row.tsx";
import { SegmentedControl } from "#interface/kit/choices/segmented-control.tsx";
import { FormRow } from "#interface/kit/fields/form.tsx";

interface SegmentRowProps<Value> extends Choice<Value> {
  readonly label: string;
  /** What the control is called where its row can't be seen. */
  readonly name: string;
  readonly options: readonly { readonly value: Value; readonly label: string }[];
}

/**
 * Takes off the two texts and passes the remaining props, such as `options`, straight to the
 * control; `Value` ties the options to the chosen value's type.
 */
export const SegmentRow = <Value extends string | number>({
  label,
  name,
  ...control
}: SegmentRowProps<Value>): ReactNode => (
  <FormRow label={label}>
    <SegmentedControl aria-label={name} {...control} />
  </FormRow>
);
