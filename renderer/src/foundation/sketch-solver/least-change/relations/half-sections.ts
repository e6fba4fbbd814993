import { cross2, dot2, length2, sub2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import type { Drawing, DrawnLine, Shape } from "../drawing.ts";
import type { Figure, Layout } from "../layout.ts";
import { lengthTraits, lineDistance, type Trait } from "../trait.ts";

/** Of what lies on the axis: beyond it, the part would cut itself. */
const SEAT = 60;
const BORE = 3;
const RADIUS = 1;

/** Millimetres. */
const ON_AXIS = 0.02;
/** The share of a section that must lie beside its axis: parts outgrow the line that was drawn for them. */
const ALONG = 0.5;

/**
 * By shape, the dashed line on or beside which it lies, as half the section of a turned part does. One with a bore may
 * leave its axis when it is pulled.
 */
export function sectionAxes(
  { geometry, lines }: Drawing,
  { figures, frameOf }: Layout,
  isPulled: boolean,
): ReadonlyMap<Shape, DrawnLine> {
  const drawn = new Set(figures.map(({ shape }) => shape));
  const dashed = lines.filter(({ isHelper }) => isHelper);
  const alone = [...groupBy(dashed, ({ shape }) => shape).values()].flatMap((own) => (own.length === 1 ? own : []));
  const most = isPulled ? ON_AXIS : Infinity;
  return new Map(
    figures.flatMap((figure) => {
      if (frameOf(figure)) return [];
      const axes = alone.filter(({ shape }) => shape === figure.shape || !drawn.has(shape));
      const [nearest] = axes
        .map((axis) => ({ axis, bore: boreOf(figure, axis) }))
        .filter(({ bore }) => bore > -ON_AXIS && bore < most)
        .toSorted((one, other) => one.bore - other.bore);
      return nearest ? [[figure.shape, nearest.axis] as const] : [];
    }),
  );

  /** Its radius, and less than nothing where the figure doesn't lie on one side of the axis. */
  function boreOf({ spots }: Figure, { a, b }: DrawnLine): number {
    const from = geometry.position(a);
    const way = sub2(geometry.position(b), from);
    const length = length2(way);
    const along = spots.map(({ place }) => dot2(way, sub2(place, from)) / length);
    const across = spots.map(({ place }) => cross2(way, sub2(place, from)) / length);
    const [start, end] = [Math.min(...along), Math.max(...along)];
    const isBeside = Math.min(end, length) - Math.max(start, 0) > ALONG * (end - start);
    return isBeside ? Math.max(Math.min(...across), -Math.max(...across)) : -Infinity;
  }
}

/** How far half sections are from their axes: the corner on the axis or at the bore gives way last. */
export function radiusTraits({ at, lines, size }: Drawing, axes: ReadonlyMap<Shape, DrawnLine>): readonly Trait[] {
  const drawn = lines.filter(({ isHelper }) => !isHelper);
  return [...groupBy(drawn, ({ shape }) => shape)].flatMap(([shape, sides]) => {
    const axis = axes.get(shape);
    if (!axis) return [];
    const ends = sides.map(({ a, b }) => [lineDistance([a], axis, at), lineDistance([b], axis, at)] as const);
    const [inner] = ends.flat().toSorted((one, other) => one.drawn - other.drawn);
    if (!inner) return [];
    const { unknowns, drawn: bore, measure } = inner;
    const nearest: readonly Trait[] =
      bore < ON_AXIS
        ? [{ kind: "place", about: "flush", weight: SEAT / size, unknowns, measure }]
        : lengthTraits("extent", BORE, unknowns, bore, measure);
    const outer = ends.flatMap(([start, end]) =>
      Math.abs(end.drawn - start.drawn) < ON_AXIS && start.drawn - bore > ON_AXIS
        ? lengthTraits("gap", RADIUS, start.unknowns, start.drawn, start.measure)
        : [],
    );
    return nearest.concat(outer);
  });
}
