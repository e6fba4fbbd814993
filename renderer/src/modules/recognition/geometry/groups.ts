/*
 * Groups items by a text key, keeping groups in the order in which their keys first appear, and
 * picks out the item of a one-item list.
 */
import type { Group } from "#foundation/basics/values/group-alike.ts";
import { addToList } from "#foundation/basics/values/lists-by-key.ts";

export function groupByKey<Item>(items: readonly Item[], keyOf: (item: Item) => string): Group<Item>[] {
  const groups = new Map<string, Group<Item>>();
  for (const item of items) addToList(groups, keyOf(item), item);
  return [...groups.values()];
}

/** The item of a list that has no other. */
export const onlyOf = <Item>(items: readonly Item[]): Item | undefined => (items.length === 1 ? items[0] : undefined);
