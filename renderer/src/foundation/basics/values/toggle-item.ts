/** A second click on the same item takes it out again. */
export const toggleListItem = <Item>(
  list: readonly Item[],
  item: Item,
  equal: (a: Item, b: Item) => boolean,
): readonly Item[] =>
  list.some((other) => equal(other, item)) ? list.filter((other) => !equal(other, item)) : [...list, item];

export const toggleId = (ids: readonly string[], id: string): readonly string[] => toggleListItem(ids, id, Object.is);

/** For lists that may not become empty: the very same list when the item is its only one. */
export function toggleKeepingOne<Item>(
  list: readonly Item[],
  item: Item,
  equal: (a: Item, b: Item) => boolean = Object.is,
): readonly Item[] {
  const toggled = toggleListItem(list, item, equal);
  return toggled.length > 0 ? toggled : list;
}

/** With other items, or none, in the place of one; without that one they go to the end. */
export const replaceItem = <Item>(
  list: readonly Item[],
  item: Item | undefined,
  others: readonly NoInfer<Item>[],
): readonly Item[] => (item === undefined ? [...list, ...others] : list.toSpliced(list.indexOf(item), 1, ...others));
