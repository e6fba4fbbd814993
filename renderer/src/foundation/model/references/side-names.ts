import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";

/**
 * What the flat sides of turned profiles are called that aren't called after their own curve, by "profile:curve". Which
 * curve gave the name depended on the sizes; written down, it stays when they change.
 */
export type SideNames = Readonly<Record<string, string>>;

/** For a step that doesn't have them yet. */
export interface NamedSides {
  readonly sideNames: SideNames;
}

export const isSideNames = (value: unknown): boolean =>
  value === undefined || (isRecord(value) && Object.values(value).every(isString));
