import type { ResultBody, ResultEdge } from "./result-body.ts";

/**
 * Whether a round face meets itself there: nothing to see, to pick or to round. A body that isn't closed has real ends
 * there.
 */
export const isSeam = (
  { valid }: Pick<ResultBody, "valid">,
  { faceIndices }: Pick<ResultEdge, "faceIndices">,
): boolean => valid && faceIndices.length === 1;
