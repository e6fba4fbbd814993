import type { PrintBodyInput } from "./print-body-input.ts";
import { byFaceKey, type FlaggedFace } from "./print-report.ts";

/** In a smaller body narrow faces are no surprise. */
const LEAST_DIAGONAL_MM = 10;
const LEAST_LENGTH_MM = 0.8;
const WIDEST_MM = 0.2;
const LEAST_ASPECT = 12;

/** Long, narrow faces, each with its mean width. */
export function sliverFaceScan({ faces, edges }: PrintBodyInput, diagonalMm: number): readonly FlaggedFace[] {
  if (diagonalMm < LEAST_DIAGONAL_MM) return [];
  return faces
    .flatMap(({ key, area, edgeIndices }) => {
      const lengths = edgeIndices.map((index) => edges[index]?.length ?? 0);
      const longest = lengths.reduce((most, length) => Math.max(most, length), 0);
      const width = (2 * area) / lengths.reduce((sum, length) => sum + length, 0);
      const isSliver = area > 0 && longest >= LEAST_LENGTH_MM && width < WIDEST_MM && longest >= LEAST_ASPECT * width;
      return isSliver ? { faceKey: key, area, value: width } : [];
    })
    .toSorted((a, b) => a.value - b.value || byFaceKey(a, b));
}
