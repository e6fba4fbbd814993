/**
 * Reduces lists to their range, largest item or distinct values, and compares areas. An empty list
 * has the range Infinity to -Infinity, so its largest item is undefined.
 */
export function rangeOf(values: readonly number[]): readonly [low: number, high: number] {
  let [low, high] = [Infinity, -Infinity];
  for (const value of values) [low, high] = [Math.min(low, value), Math.max(high, value)];
  return [low, high];
}

/** The first of those with the largest value. */
export function largestBy<Item>(items: readonly Item[], valueOf: (item: Item) => number): Item | undefined {
  const values = items.map(valueOf);
  return items[values.indexOf(rangeOf(values)[1])];
}

export const distinct = <Item>(items: readonly Item[]): Item[] => [...new Set(items)];

export const ascending = (values: readonly number[]): number[] => distinct(values).toSorted((a, b) => a - b);

/**
 * Allows 0.01 on an area of 100, but never less than 0.001.
 */
export const isSameArea = (area: number, expected: number): boolean =>
  Math.abs(area - expected) <= Math.max(0.001, 1e-4 * expected);
