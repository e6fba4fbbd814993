/** How many of the items, sorted by rising values, have one below the limit: the place of the first that hasn't. */
export function countBelow<Item>(sorted: readonly Item[], valueOf: (item: Item) => number, limit: number): number {
  let [low, high] = [0, sorted.length];
  while (low < high) {
    const middle = (low + high) >> 1;
    const item = sorted[middle];
    if (item !== undefined && valueOf(item) < limit) low = middle + 1;
    else high = middle;
  }
  return low;
}
