/**
 * What is joined directly or through others, together. `neighboursOf` gets what has no group yet, and may also name what
 * has one or is no item at all.
 */
export function joinedGroups<Item>(
  items: Iterable<Item>,
  neighboursOf: (item: Item, left: ReadonlySet<Item>) => readonly Item[],
): readonly (readonly Item[])[] {
  const left = new Set(items);
  const groups: Item[][] = [];
  for (const first of left) {
    const group = [first];
    left.delete(first);
    // The group grows while it is walked through.
    for (const item of group) {
      for (const next of neighboursOf(item, left)) if (left.delete(next)) group.push(next);
    }
    groups.push(group);
  }
  return groups;
}
