import { isString } from "#foundation/basics/values/value-tests.ts";

/** Turns one record of an agent's stream into those that the event mappers know. It may remember earlier ones. */
export type RecordNormalizer = (record: unknown) => readonly unknown[];

/** The first that is a text and not empty. */
export const firstText = (...values: readonly unknown[]): string =>
  values.find((value): value is string => isString(value) && value !== "") ?? "";
