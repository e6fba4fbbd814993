/** "1 edge", "3 edges". */
export const countText = (count: number, one: string, many = `${one}s`): string =>
  `${count} ${count === 1 ? one : many}`;

/** "12,480", whatever the user's language. */
export const formatCount = (count: number): string => count.toLocaleString("en-US");

/** For counts that may be large: "1 curve", "1,200 points". */
export const countLabel = (count: number, one: string, many = `${one}s`): string =>
  `${formatCount(count)} ${count === 1 ? one : many}`;
