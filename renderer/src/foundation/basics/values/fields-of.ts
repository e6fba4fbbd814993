import { isRecord } from "./value-tests.ts";

/** The members of what may be anything; none when it is no record. */
export const fieldsOf = (value: unknown): Readonly<Record<string, unknown>> => (isRecord(value) ? value : {});

/** The records of what may be anything; none when it is no list. */
export const recordsIn = (value: unknown): readonly Readonly<Record<string, unknown>>[] =>
  Array.isArray(value) ? value.filter(isRecord) : [];

/** The fields of what a schema has found to hold only numbers. */
export const numbersIn = (fields: Readonly<Record<string, unknown>>): Readonly<Record<string, number>> =>
  Object.fromEntries(Object.entries(fields).map(([name, value]) => [name, Number(value)]));
