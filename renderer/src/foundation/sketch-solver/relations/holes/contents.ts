import type { Drawing } from "../../drawing/drawing.ts";
import type { Layout } from "../../drawing/layout.ts";
import type { Outline } from "../../drawing/outline.ts";
import type { Shape } from "../../drawing/shape.ts";

/** Segments and arcs: with more of them it takes too long. */
const MOST_SIDES = 1000;

/** What lies in outlines or stands on them, and goes along with these. */
export interface Contents {
  readonly drawing: Drawing;
  readonly layout: Layout;
  /** All that keep off each other. */
  readonly all: readonly Outline[];
  /** Those whose place nothing else tells, as a disc does for its holes. */
  readonly free: ReadonlySet<Outline>;
}

export function contentsOf(
  drawing: Drawing,
  layout: Layout,
  inDiscs: ReadonlySet<Shape>,
  inBands: ReadonlySet<Shape>,
): Contents {
  const { endsOn, moves } = drawing;
  const { outlines, frameOf, segments, solidArcs } = layout;
  // What is asked to another place altogether keeps nothing of this one.
  const goesFar = ({ shape }: Outline): boolean => moves.some(({ isFar, shapes }) => isFar && shapes.has(shape));
  // A nut's pocket about a hole takes that along rather than ending on it.
  const isOnDisc = (outline: Outline): boolean =>
    outlines.some((disc) => endsOn.get(outline.shape)?.has(disc.shape) && frameOf(disc) !== outline);
  const isTooMuch = segments.length + solidArcs.length > MOST_SIDES;
  const all = isTooMuch ? [] : outlines.filter((outline) => !inBands.has(outline.shape) && !goesFar(outline));
  const free = new Set(all.filter((outline) => !inDiscs.has(outline.shape) && !isOnDisc(outline)));
  return { drawing, layout, all, free };
}
