/*
 * Decides how the options of a tool card are laid out, with pure functions that leave their input
 * unchanged. Options are first split into those always shown and those behind a fold, with a
 * summary of the changed ones for the closed fold; each list can then be grouped into rows.
 * Whether a choice appears as segments or as a menu is decided separately.
 */
import { withUnit } from "#interface/kit/fields/number-text.ts";
import type { ActionOption, ChoiceOption, ToolOption } from "#interface/ui-modules/tool-option.ts";

const MAX_SEGMENT_OPTIONS = 4;
const MAX_SEGMENT_LABEL_CHARS = 34;
const ICON_CHARS = 2;

export type OptionRow =
  | { readonly key: string; readonly option: ToolOption }
  | { readonly key: string; readonly actions: readonly ActionOption[] };

interface SplitOptions {
  readonly primary: readonly ToolOption[];
  readonly advanced: readonly ToolOption[];
  /** What the fold says about those of its options that are not at their default. */
  readonly changed: readonly string[];
}

/**
 * An explicit presentation wins. Otherwise an icon weighs 2 and a text label its length: four
 * labels of 8 characters weigh 32 and become segments, four of 9 weigh 36 and become a menu, as do
 * five options of any length.
 */
export function optionPresentation({ presentation, options }: ChoiceOption): "segmented" | "menu" {
  const weight = options.reduce((sum, { icon, label }) => sum + (icon ? ICON_CHARS : label.length), 0);
  const fits = options.length <= MAX_SEGMENT_OPTIONS && weight <= MAX_SEGMENT_LABEL_CHARS;
  return presentation ?? (fits ? "segmented" : "menu");
}

/** A single advanced option would take no more room than its fold. */
export function splitAdvancedOptions(options: readonly ToolOption[]): SplitOptions {
  const advanced = options.filter((option) => option.advanced);
  // The original list is returned, so the single advanced option keeps its place among the others.
  if (advanced.length <= 1) return { primary: options, advanced: [], changed: [] };
  return {
    primary: options.filter((option) => !option.advanced),
    advanced,
    changed: advanced.flatMap((option) => summarizeOptionValue(option) || []),
  };
}

/**
 * Undefined when there is nothing to tell: another kind of option, no known default, or a value
 * equal to it. A choice gives only the label of its value, and undefined if no entry has that
 * value.
 */
export function summarizeOptionValue(option: ToolOption): string | undefined {
  if (option.kind !== "choice" && option.kind !== "number" && option.kind !== "toggle") return undefined;
  if (option.defaultValue === undefined || option.value === option.defaultValue) return undefined;
  if (option.kind === "choice") return option.options.find(({ value }) => value === option.value)?.label;
  if (option.kind === "number") return `${option.label} ${withUnit(option.value, option.unit)}`;
  return `${option.label} ${option.value ? "on" : "off"}`;
}

/**
 * Neighbouring actions without a label share a row; a labelled action gets its own, like any other
 * option.
 */
export function groupOptionRows(options: readonly ToolOption[]): readonly OptionRow[] {
  const rows: OptionRow[] = [];
  for (const option of options) {
    const last = rows.at(-1);
    // The row is replaced by a longer copy under the same key, so the key stays stable while the
    // group grows, and the row count stays a unique number for the next group.
    if (option.kind !== "action" || option.label !== "") rows.push({ key: option.id, option });
    else if (last && "actions" in last) rows.splice(-1, 1, { key: last.key, actions: last.actions.concat(option) });
    else rows.push({ key: `actions:${rows.length}`, actions: [option] });
  }
  return rows;
}
