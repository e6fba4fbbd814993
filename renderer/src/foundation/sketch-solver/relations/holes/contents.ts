import type { Drawing, Shape } from "../../drawing/drawing.ts";
import type { Layout } from "../../drawing/layout.ts";
import type { Outline } from "../../drawing/outline.ts";

/** With more sides it takes too long. */
const MOST_SIDES = 1000;

/** What lies in outlines or stands on them, and goes along with these. */
export interface Contents {
  readonly drawing: Drawing;
  readonly layout: Layout;
  /** All that keep off each other. */
  readonly all: readonly Outline[];
  /** Those whose place nothing else tells, with the outlines themselves. */
  readonly free: ReadonlySet<Outline>;
  /** The outlines in which they lie, or which they only touch or cross, as wheels do that stick out below a car. */
  readonly bases: ReadonlyMap<Outline, Outline>;
  /** Whether two are asked to come nearer or go further apart. */
  readonly areAsked: (one: Shape, other: Shape) => boolean;
}

/** Nothing where a shape stands alone, or where there is too much of it. */
export function contentsOf(
  drawing: Drawing,
  layout: Layout,
  inDiscs: ReadonlySet<Shape>,
  inBands: ReadonlySet<Shape>,
): Contents | undefined {
  const { endsOn, moves } = drawing;
  const { outlines, frameOf, baseOf, straight, round } = layout;
  const sides = [...straight, ...round];
  const isAlone = outlines.length === 1 && sides.every(({ shape }) => shape === outlines[0]?.shape);
  if (isAlone || sides.length > MOST_SIDES) return undefined;
  // A nut's pocket about a hole takes that along rather than ending on it.
  const isOnDisc = (outline: Outline): boolean =>
    outlines.some((disc) => endsOn.get(outline.shape)?.has(disc.shape) && frameOf(disc) !== outline);
  // What is asked to another place altogether keeps nothing of this one.
  const goesFar = ({ shape }: Outline): boolean => moves.some(({ isFar, shapes }) => isFar && shapes.has(shape));
  const all = outlines.filter((outline) => !inBands.has(outline.shape) && !goesFar(outline));
  const free = new Set(all.filter((outline) => !inDiscs.has(outline.shape) && !isOnDisc(outline)));
  const bases = new Map(
    [...free].flatMap((outline) => {
      const base = baseOf(outline);
      return base ? [[outline, base] as const] : [];
    }),
  );
  const areAsked = (one: Shape, other: Shape): boolean =>
    moves.some(({ shapes }) => shapes.has(one) && shapes.has(other));
  return { drawing, layout, all, free, bases, areAsked };
}
