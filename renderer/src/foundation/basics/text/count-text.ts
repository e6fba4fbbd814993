/** "1 edge", "3 edges". */
export const countText = (count: number, one: string, many = `${one}s`): string =>
  `${count} ${count === 1 ? one : many}`;

/**
 * "12480.5 mm" as "12,480.5 mm", whatever the user's language. The first `toLocaleString` of a page would hold it up to
 * load its tables.
 */
export const groupThousands = (text: string): string =>
  text.replace(/\d+/u, (whole) => whole.replaceAll(/\B(?=(?:\d{3})+$)/gu, ","));

export const formatCount = (count: number): string => groupThousands(String(count));

/** For counts that may be large: "1 curve", "1,200 points". */
export const countLabel = (count: number, one: string): string =>
  `${formatCount(count)} ${one}${count === 1 ? "" : "s"}`;

export type Count = readonly [count: number, one: string, many?: string];

/** "2 bodies, 1 face": what there is none of is left out. */
export const countsText = (counts: readonly Count[], joint = ", "): string =>
  counts
    .filter(([count]) => count > 0)
    .map((count) => countText(...count))
    .join(joint);
