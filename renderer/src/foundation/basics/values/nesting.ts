import { isRecord } from "./value-tests.ts";

/** Levels of records and lists in a project file, the top-level record included. */
export const MAX_NESTING_DEPTH = 64;

/**
 * Whether records and lists stand in one another more than `levels` deep. The recursion ends with the levels, so no
 * file can exhaust the stack here, and everything after this test may recurse freely.
 */
export function nestsDeeperThan(levels: number, value: unknown): boolean {
  if (typeof value !== "object" || value === null) return false;
  if (levels === 0) return true;
  // Every value of a file passes here: plain loops, since lists of keys and values would cost more than the rest.
  if (Array.isArray(value)) {
    for (const element of value) if (nestsDeeperThan(levels - 1, element)) return true;
    return false;
  }
  if (!isRecord(value)) return false;
  for (const key in value) if (nestsDeeperThan(levels - 1, value[key])) return true;
  return false;
}
