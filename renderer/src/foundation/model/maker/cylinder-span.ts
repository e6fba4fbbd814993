import type { ThreadSpan } from "./thread-span.ts";

export type SpanEnd = "lo" | "hi";

/** A boss or a hole with the faces around it, as the kernel and the window each measure it. */
export interface CylinderSurroundings {
  readonly convex: boolean;
  /** Its edges: the heights of their points along the axis, and the faces beyond them. */
  readonly borders: readonly { readonly heights: readonly number[]; readonly neighbours: readonly number[] }[];
  /** The part of a flat face's normal that runs along the axis; 0 for a curved face. */
  readonly slopeOf: (face: number) => number;
  /** How much further from the axis than the cylinder a point in the middle of the face lies. */
  readonly beyondOf: (face: number) => number;
}

export const SAME_HEIGHT = 0.001;

/** How far the face runs, where a thread could run out of it, and at which ends it meets a plane. */
export function cylinderSpan({ convex, borders, slopeOf, beyondOf }: CylinderSurroundings): {
  readonly span: ThreadSpan;
  readonly flatEnds: readonly SpanEnd[];
} {
  const heights = borders.flatMap((border) => border.heights);
  const extent = { lo: Math.min(...heights), hi: Math.max(...heights) };
  /** The faces that close this end: not those of cross holes, nor those that run along the whole cylinder. */
  const neighboursAt = (end: SpanEnd): readonly number[] =>
    borders.flatMap((border) => {
      const reaches = (height: number): boolean => border.heights.some((own) => Math.abs(own - height) < SAME_HEIGHT);
      return reaches(extent[end]) && !(reaches(extent.lo) && reaches(extent.hi)) ? border.neighbours : [];
    });
  const isFlat = (face: number): boolean => Math.abs(slopeOf(face)) > 0.5;
  const fallsAway = (face: number, end: SpanEnd): boolean =>
    isFlat(face) ? slopeOf(face) > 0 === (end === "hi") : (convex ? 1 : -1) * beyondOf(face) <= 1e-4;
  const isFree = (end: SpanEnd): boolean => {
    const neighbours = neighboursAt(end);
    return neighbours.length > 0 && neighbours.every((face) => fallsAway(face, end));
  };
  return {
    span: { ...extent, loFree: isFree("lo"), hiFree: isFree("hi") },
    flatEnds: (["lo", "hi"] as const).filter((end) => neighboursAt(end).some(isFlat)),
  };
}
