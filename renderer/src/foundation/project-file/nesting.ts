/** Levels of records and lists in a project file, the top-level record included. */
export const MAX_NESTING_DEPTH = 64;

/**
 * Whether records and lists stand in one another more than `levels` deep. The recursion ends with the levels, so no
 * file can exhaust the stack here, and everything after this test may recurse freely.
 */
export function nestsDeeperThan(levels: number, value: unknown): boolean {
  if (typeof value !== "object" || value === null) return false;
  if (levels === 0) return true;
  if (Array.isArray(value)) return value.some((element) => nestsDeeperThan(levels - 1, element));
  return Object.values(value).some((member) => nestsDeeperThan(levels - 1, member));
}
