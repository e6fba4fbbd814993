/*
 * Builds a choice option for a tool card, with its list of options made from a record of labels.
 */
import { optionsOf } from "#interface/kit/choices/options-of.ts";
import type { ChoiceOption } from "#interface/ui-modules/tool-option.ts";

interface ChoiceRow<Value extends string> extends Omit<ChoiceOption, "kind" | "options" | "onChange"> {
  /**
   * NoInfer lets the labels alone decide Value, so a value without a label is a type error.
   */
  readonly value: NoInfer<Value>;
  /** By value, in their order. */
  readonly labels: Readonly<Record<Value, string>>;
  readonly onChange: (value: NoInfer<Value>) => void;
}

export const choiceRow = <Value extends string>({ labels, ...row }: ChoiceRow<Value>): ChoiceOption => ({
  kind: "choice",
  ...row,
  options: optionsOf(labels),
});
