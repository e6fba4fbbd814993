import type { Drawing, Shape } from "../../drawing/drawing.ts";
import type { Layout } from "../../drawing/layout.ts";
import type { Outline } from "../../drawing/outline.ts";

/** With more of them it takes too long. */
const MOST_WALLS = 1000;

/** Radians, or nearly so, as by hand. */
const HALF_TURN = 3;

/** What lies in outlines or stands on them, and goes along with these. */
export interface Contents {
  readonly drawing: Drawing;
  readonly layout: Layout;
  /** All whose place nothing else tells, with the outlines themselves. */
  readonly free: readonly Outline[];
  /** Those that have their place in a disc. */
  readonly inDiscs: readonly Outline[];
  /** Holes, slots and rows of them: they keep their size rather than their distance from edges. */
  readonly bores: ReadonlySet<Shape>;
  /** The outlines on which they stand, or in which they lie. */
  readonly bases: ReadonlyMap<Outline, Outline>;
  /** Only those in which they lie. */
  readonly frames: ReadonlyMap<Outline, Outline>;
  /** Only those that they touch or cross, as wheels do that stick out below a car. */
  readonly standing: ReadonlyMap<Outline, Outline>;
  /** Whether it is asked to another place altogether. */
  readonly goesFar: (shape: Shape) => boolean;
  /** Whether two are asked to come nearer or go further apart. */
  readonly areAsked: (one: Shape, other: Shape) => boolean;
}

/** Nothing where there is too much of it. */
export function contentsOf(
  drawing: Drawing,
  layout: Layout,
  discHoles: ReadonlySet<Shape>,
  inBands: ReadonlySet<Shape>,
): Contents | undefined {
  const { hanging, moves } = drawing;
  const { outlines, frameOf, baseOf, straight, round, rows } = layout;
  if (straight.length + round.length > MOST_WALLS) return undefined;
  // A nut's pocket about a hole takes that along rather than hanging on it.
  const isHanging = (outline: Outline): boolean =>
    outlines.some((head) => hanging.get(outline.shape)?.has(head.shape) && frameOf(head) !== outline);
  const free = outlines.filter(
    (outline) => !isHanging(outline) && !discHoles.has(outline.shape) && !inBands.has(outline.shape),
  );
  const bases = new Map(
    free.flatMap((outline) => {
      const base = baseOf(outline);
      return base ? [[outline, base] as const] : [];
    }),
  );
  const isFramed = ([outline, base]: readonly [Outline, Outline]): boolean => frameOf(outline) === base;
  return {
    drawing,
    layout,
    free,
    inDiscs: outlines.filter(({ shape }) => discHoles.has(shape)),
    bores: new Set([...rows.keys(), ...round.flatMap(({ shape, sweep }) => (sweep > HALF_TURN ? [shape] : []))]),
    bases,
    frames: new Map([...bases].filter(isFramed)),
    standing: new Map([...bases].filter((pair) => !isFramed(pair))),
    goesFar: (shape) => moves.some(({ isFar, shapes }) => isFar && shapes.has(shape)),
    areAsked: (one, other) => moves.some(({ shapes }) => shapes.has(one) && shapes.has(other)),
  };
}
