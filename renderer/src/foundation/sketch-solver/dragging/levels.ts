/** In order of their levels, each with all that are on it. */
export function levelsOf<Item>(
  items: readonly Item[],
  levelOf: (item: Item) => number,
  near: number,
): readonly (readonly Item[])[] {
  const levels: Item[][] = [];
  for (const item of items.toSorted((one, other) => levelOf(one) - levelOf(other))) {
    const former = levels.at(-1)?.at(-1);
    if (former === undefined || levelOf(item) - levelOf(former) > near) levels.push([]);
    levels.at(-1)?.push(item);
  }
  return levels;
}
