import type { Drawing } from "../../drawing/drawing.ts";
import type { Layout } from "../../drawing/layout.ts";
import type { Outline } from "../../drawing/outline.ts";
import type { Shape } from "../../drawing/shape.ts";
import type { EndsOnDiscs } from "../arcs/ends-on-discs.ts";

/** Segments and arcs: with more of them it takes too long. */
const MOST_SIDES = 1000;

/** What lies in outlines or stands on them, and goes along with these. */
export interface Contents {
  readonly drawing: Drawing;
  readonly layout: Layout;
  /** All that keep off each other. */
  readonly all: readonly Outline[];
  /** Those whose place nothing else tells, as a disc does for its holes and handles. */
  readonly free: ReadonlySet<Outline>;
}

export function contentsOf(
  drawing: Drawing,
  layout: Layout,
  { ends }: EndsOnDiscs,
  inDiscs: ReadonlySet<Shape>,
  inBands: ReadonlySet<Shape>,
): Contents {
  const { moves } = drawing;
  const { outlines, segments, solidArcs, baseOf } = layout;
  // What is asked to another place altogether keeps nothing of this one.
  const goesFar = ({ shape }: Outline): boolean => moves.some(({ isFar, shapes }) => isFar && shapes.has(shape));
  const isOnDisc = (outline: Outline): boolean =>
    ends.some(({ line, disc }) => line.shape === outline.shape && disc.shape === baseOf(outline)?.shape);
  const isFree = (outline: Outline): boolean => !inDiscs.has(outline.shape) && !isOnDisc(outline);
  const isTooMuch = segments.length + solidArcs.length > MOST_SIDES;
  const all = isTooMuch ? [] : outlines.filter((outline) => !inBands.has(outline.shape) && !goesFar(outline));
  return { drawing, layout, all, free: new Set(all.filter(isFree)) };
}
