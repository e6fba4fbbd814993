export type Group<Item> = [Item, ...Item[]];

/** Each item joins the first group whose first member it is like. */
export function groupAlike<Item>(items: readonly Item[], isAlike: (first: Item, item: Item) => boolean): Group<Item>[] {
  const groups: Group<Item>[] = [];
  for (const item of items) {
    const group = groups.find((each) => isAlike(each[0], item));
    if (group) group.push(item);
    else groups.push([item]);
  }
  return groups;
}
