import { addToList } from "#foundation/basics/values/lists-by-key.ts";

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

export type Group<Item> = [Item, ...Item[]];

/** Each item joins the first group whose first member it is like. */
export function groupAlike<Item>(items: readonly Item[], isAlike: (first: Item, item: Item) => boolean): Group<Item>[] {
  const groups: Group<Item>[] = [];
  for (const item of items) {
    const group = groups.find(([first]) => isAlike(first, item));
    if (group) group.push(item);
    else groups.push([item]);
  }
  return groups;
}

export function groupByKey<Item>(items: readonly Item[], keyOf: (item: Item) => string): Group<Item>[] {
  const groups = new Map<string, Group<Item>>();
  for (const item of items) addToList(groups, keyOf(item), item);
  return [...groups.values()];
}

/** The item of a list that has no other. */
export const onlyOf = <Item>(items: readonly Item[]): Item | undefined => (items.length === 1 ? items[0] : undefined);

export const distinct = <Item>(items: readonly Item[]): Item[] => [...new Set(items)];

export const ascending = (values: readonly number[]): number[] => distinct(values).toSorted((a, b) => a - b);

export const isSameArea = (area: number, expected: number): boolean =>
  Math.abs(area - expected) <= Math.max(0.001, 1e-4 * expected);
