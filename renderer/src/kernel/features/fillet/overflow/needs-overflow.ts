import { shortCylinderAt, shortfalls, sidesOfEdge, type FilletedBody } from "./edge-sides.ts";

/** Whether the fillet of some edge would run over the far side of a face beside it. */
export const needsOverflow = (body: FilletedBody, edges: readonly number[]): boolean =>
  edges.some((edge) => {
    if (shortCylinderAt(body, edge)) return true;
    const sides = sidesOfEdge(body, edge);
    return sides.some(({ isOverrun }) => isOverrun) && !isWiderThanBoth(body, edge);
  });

/** Whether neither of the two planes at the edge has room for the fillet. */
export function isWiderThanBoth(body: FilletedBody, edge: number): boolean {
  const missing = shortfalls(body, sidesOfEdge(body, edge));
  return missing.length === 2 && missing.every((shortfall) => shortfall > 0);
}
