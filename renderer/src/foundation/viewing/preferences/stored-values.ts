import { isBoolean, isFiniteNumber, isString } from "#foundation/basics/values/value-tests.ts";

// What is kept on a device may be old or damaged: whatever is not acceptable gives way to a fallback on its own.

export const booleanOr = (value: unknown, fallback: boolean): boolean => (isBoolean(value) ? value : fallback);

export const oneOf = <const Value>(value: unknown, values: readonly Value[], fallback: NoInfer<Value>): Value =>
  values.find((candidate) => candidate === value) ?? fallback;

export const numberWithin = (value: unknown, min: number, max: number, fallback: number): number =>
  isFiniteNumber(value) && value >= min && value <= max ? value : fallback;

const MAX_IDS = 40;
const MAX_ID_LENGTH = 40;

/** Each id once. */
export const idList = (value: unknown): readonly string[] =>
  Array.isArray(value)
    ? [...new Set(value.filter(isString).filter((id) => id.length <= MAX_ID_LENGTH))].slice(0, MAX_IDS)
    : [];
