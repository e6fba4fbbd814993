/** About `count` of the items, evenly spread, from the first one on. */
export function spreadOver<Item>(items: readonly Item[], count: number): readonly Item[] {
  const stride = Math.max(1, Math.floor(items.length / count));
  return items.filter((_, index) => index % stride === 0);
}
