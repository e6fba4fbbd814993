import type { PrintBodyInput } from "./print-body-input.ts";
import { byFaceKey, type FlaggedFace } from "./print-report.ts";
import { toothFaces } from "./thread-teeth.ts";

/** In a smaller body narrow faces are no surprise. */
const LEAST_DIAGONAL_MM = 10;
const LEAST_LENGTH_MM = 0.8;
const WIDEST_MM = 0.2;
const LEAST_ASPECT = 12;

/** Long, narrow faces, each with its mean width. Those of teeth are meant to be so. */
export function sliverFaceScan(body: PrintBodyInput, diagonalMm: number): readonly FlaggedFace[] {
  if (diagonalMm < LEAST_DIAGONAL_MM) return [];
  const { faces, edges } = body;
  const ofTeeth = toothFaces(body);
  return faces
    .flatMap(({ key, area, edgeIndices }, face) => {
      if (ofTeeth.has(face)) return [];
      const lengths = edgeIndices.map((index) => edges[index]?.length ?? 0);
      const longest = lengths.reduce((most, length) => Math.max(most, length), 0);
      const width = (2 * area) / lengths.reduce((sum, length) => sum + length, 0);
      const isSliver = area > 0 && longest >= LEAST_LENGTH_MM && width < WIDEST_MM && longest >= LEAST_ASPECT * width;
      return isSliver ? { faceKey: key, area, value: width } : [];
    })
    .toSorted((a, b) => a.value - b.value || byFaceKey(a, b));
}
