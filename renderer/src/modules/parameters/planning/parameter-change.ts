import type { ParameterUnit } from "#foundation/model/parameters/parameter.ts";

/** A number, or a text as it was typed: a formula or a plain number. Null removes it, as an empty text does. */
export type RangeInput = number | string | null;

/** Without an id it makes a parameter. */
export interface ParameterEdit {
  /** The id or the name of the parameter. */
  readonly id?: string;
  readonly name?: string;
  readonly unit?: ParameterUnit;
  /** Takes the place of a formula. */
  readonly value?: number;
  /** Null keeps only the last value. */
  readonly expression?: string | null;
  readonly min?: RangeInput;
  readonly max?: RangeInput;
  readonly step?: RangeInput;
}

export interface ParameterDeletion {
  /** The id or the name of the parameter. */
  readonly delete: string;
}

export type ParameterChange = ParameterEdit | ParameterDeletion;
