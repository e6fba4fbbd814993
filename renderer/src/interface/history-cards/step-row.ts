import type { FeaturePatch } from "#store/document/document-state.ts";

/** A row that stands for an entry of a list, which a button takes away. */
interface Removable {
  readonly remove?: { readonly label: string; readonly patch: () => FeaturePatch } | undefined;
}

export interface NumberRow extends Removable {
  readonly label: string;
  readonly unit: string;
  readonly value: number;
  readonly patch: (value: number) => FeaturePatch;
  /** Says why the step can't hold a value. */
  readonly refuse?: (value: number) => string | undefined;
}

/** A number that a formula may drive. */
export interface FormulaRow {
  readonly label: string;
  readonly unit: string;
  readonly value: number;
  /** One of the kind's `expressionFields`. */
  readonly field: string;
  readonly signed?: boolean;
  /** What changes along with the number. */
  readonly also?: Readonly<Record<string, unknown>>;
}

export interface ChoiceRow {
  readonly label: string;
  readonly ariaLabel: string;
  readonly value: string;
  readonly options: readonly { readonly value: string; readonly label: string }[];
  /** Gets only values of its options, so it may be typed with their union. */
  choose(this: void, value: string): FeaturePatch;
}

export interface NoteRow extends Removable {
  readonly note: string;
}

/** A line of an opened step: what it shows, and how a new value changes the step. */
export type StepRow = NumberRow | FormulaRow | ChoiceRow | NoteRow;
