import type { Drawing, Shape } from "../../drawing/drawing.ts";
import type { Figure } from "../../drawing/figure.ts";
import type { Layout } from "../../drawing/layout.ts";

/** With more of them it takes too long. */
const MOST_WALLS = 1000;

/** Radians, or nearly so, as by hand. */
const HALF_TURN = 3;

/** What lies in outlines or stands on them, and goes along with these. */
export interface Contents {
  readonly drawing: Drawing;
  readonly layout: Layout;
  /** All whose place nothing else tells, with the outlines themselves. */
  readonly free: readonly Figure[];
  /** Those that have their place in a disc. */
  readonly inDiscs: readonly Figure[];
  /** Holes, slots and rows of them: they keep their size rather than their distance from edges. */
  readonly bores: ReadonlySet<Shape>;
  /** The outlines on which they stand, or in which they lie. */
  readonly bases: ReadonlyMap<Figure, Figure>;
  /** Only those in which they lie. */
  readonly frames: ReadonlyMap<Figure, Figure>;
  /** Only those that they touch or cross, as wheels do that stick out below a car. */
  readonly standing: ReadonlyMap<Figure, Figure>;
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
  const { figures, frameOf, baseOf, straight, round, rows } = layout;
  if (straight.length + round.length > MOST_WALLS) return undefined;
  // A nut's pocket about a hole takes that along rather than hanging on it.
  const isHanging = (figure: Figure): boolean =>
    figures.some((head) => hanging.get(figure.shape)?.has(head.shape) && frameOf(head) !== figure);
  const free = figures.filter(
    (figure) => !isHanging(figure) && !discHoles.has(figure.shape) && !inBands.has(figure.shape),
  );
  const bases = new Map(
    free.flatMap((figure) => {
      const base = baseOf(figure);
      return base ? [[figure, base] as const] : [];
    }),
  );
  const isFramed = ([figure, base]: readonly [Figure, Figure]): boolean => frameOf(figure) === base;
  return {
    drawing,
    layout,
    free,
    inDiscs: figures.filter(({ shape }) => discHoles.has(shape)),
    bores: new Set([...rows.keys(), ...round.flatMap(({ shape, sweep }) => (sweep > HALF_TURN ? [shape] : []))]),
    bases,
    frames: new Map([...bases].filter(isFramed)),
    standing: new Map([...bases].filter((pair) => !isFramed(pair))),
    goesFar: (shape) => moves.some(({ isFar, shapes }) => isFar && shapes.has(shape)),
    areAsked: (one, other) => moves.some(({ shapes }) => shapes.has(one) && shapes.has(other)),
  };
}
