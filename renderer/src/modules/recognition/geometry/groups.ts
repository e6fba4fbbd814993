import { addToList } from "#foundation/basics/values/lists-by-key.ts";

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
