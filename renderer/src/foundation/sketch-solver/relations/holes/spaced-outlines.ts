import type { Drawing } from "../../drawing/drawing.ts";
import type { Layout } from "../../drawing/layout.ts";
import type { Outline } from "../../drawing/outline.ts";
import type { Shape } from "../../drawing/shape.ts";
import type { EndsOnDiscs } from "../arcs/ends-on-discs.ts";

/** Segments and arcs: with more of them it takes too long. */
const MOST_SIDES = 1000;
/** Radians, or nearly so, as by hand. */
const HALF_TURN = 3;

/** Outlines that keep off each other, whether they lie in another one, stand on it or are outermost. */
export interface SpacedOutlines {
  readonly drawing: Drawing;
  readonly layout: Layout;
  readonly all: readonly Outline[];
  /** Those whose place no disc tells, as one does for its holes and handles: they also keep their distances. */
  readonly free: readonly Outline[];
  /** Holes, slots and wheels. */
  readonly round: ReadonlySet<Shape>;
}

export function spacedOutlines(
  drawing: Drawing,
  layout: Layout,
  { ends }: EndsOnDiscs,
  inDiscs: ReadonlySet<Shape>,
  inBands: ReadonlySet<Shape>,
): SpacedOutlines {
  const { moves } = drawing;
  const { outlines, segments, solidArcs, baseOf } = layout;
  // What is asked to another place altogether keeps no distances here. Instead, `placeTraits` holds its first point firmer.
  const goesFar = ({ shape }: Outline): boolean => moves.some(({ isFar, shapes }) => isFar && shapes.has(shape));
  const isOnDisc = (outline: Outline): boolean =>
    ends.some(({ line, disc }) => line.shape === outline.shape && disc.shape === baseOf(outline)?.shape);
  const isTooMuch = segments.length + solidArcs.length > MOST_SIDES;
  const all = isTooMuch ? [] : outlines.filter((outline) => !inBands.has(outline.shape) && !goesFar(outline));
  return {
    drawing,
    layout,
    all,
    free: all.filter((outline) => !inDiscs.has(outline.shape) && !isOnDisc(outline)),
    round: new Set(solidArcs.flatMap(({ shape, sweep }) => (sweep > HALF_TURN ? [shape] : []))),
  };
}
