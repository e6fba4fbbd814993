import { cross2, dot2, length2, normalize2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import type { Drawing, DrawnLine, Shape } from "../../drawing/drawing.ts";
import type { Layout } from "../../drawing/layout.ts";
import { alongTerms, type Outline } from "../../drawing/outline.ts";
import { leastTrait, lengthTraits } from "../../least-change/prices.ts";
import type { Trait } from "../../least-change/trait.ts";
import { LENGTHS, PLACES, ROOM } from "../../least-change/weights.ts";
import type { SolverLine } from "../../problem/unknowns.ts";
import { lineDistance } from "../trait-kinds.ts";

import { openEnds } from "./widths-and-levels.ts";

/** Of its radius, from which on a rim's change costs more than half of that. */
const LITTLE = 0.02;
/** The share of its height that a collar or a taper keeps while other radii can give way. */
const COLLAR_LEFT = 0.25;
/** The share of a section that must lie beside its axis: parts outgrow the line that was drawn for them. */
const ALONG = 0.5;

/** By shape, the dashed line on or beside which it lies, as half the section of a turned part does. */
export function sectionAxes(
  { geometry, lines, near }: Drawing,
  { outlines, frameOf }: Layout,
): ReadonlyMap<Shape, SolverLine> {
  const drawn = new Set(outlines.map(({ shape }) => shape));
  const dashed = groupBy(
    lines.filter(({ isHelper }) => isHelper),
    ({ shape }) => shape,
  );
  const alone = [...dashed.values()].flatMap((own) => (own.length === 1 ? own : []));
  return new Map(
    outlines.flatMap((outline) => {
      const [nearest] = alone
        .filter(({ shape }) => !frameOf(outline) && (shape === outline.shape || !drawn.has(shape)))
        .map((axis) => ({ axis, bore: boreOf(outline, axis) }))
        .filter(({ bore }) => bore > -near)
        .toSorted((one, other) => one.bore - other.bore);
      return nearest ? [[outline.shape, nearest.axis] as const] : [];
    }),
  );

  /** Its radius, and less than nothing where the outline doesn't lie on one side of the axis. */
  function boreOf({ spots }: Outline, { a, b }: DrawnLine): number {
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

/**
 * What a turned part is measured by: how far its section is from its axis. The corner there or at the bore gives way last.
 * The rim stays where it is when a bore, a hub or a web changes, but for a collar that would be lost below it. That of a
 * pot goes along with its wall.
 */
export function radiusTraits(
  drawing: Drawing,
  axes: ReadonlyMap<Shape, SolverLine>,
  wallSides: ReadonlySet<string>,
): readonly Trait[] {
  if (axes.size === 0) return [];
  const { geometry, at, size, near } = drawing;
  const isOpen = openEnds(drawing);
  return [...axes].flatMap(([shape, axis]) => {
    const sides = drawing.lines.filter((line) => line.shape === shape && !line.isHelper);
    const isWall = sides.some(({ id, a, b }) => wallSides.has(id) || isOpen(a) || isOpen(b));
    const corners = [...new Set(sides.flatMap(({ a, b }) => [a, b]))]
      .map((point) => Object.assign({ point }, lineDistance([point], axis, at)))
      .toSorted((one, other) => one.drawn - other.drawn);
    const [inner, outer] = [corners[0], corners.at(-1)];
    if (!inner || !outer) return [];
    const { unknowns, drawn: bore, measure } = inner;
    const nearest: readonly Trait[] =
      bore < near
        ? [{ kind: "other", about: "flush", weight: PLACES.onAxis / size, unknowns, measure }]
        : lengthTraits("extent", LENGTHS.bore, unknowns, bore, measure);
    const rim = isWall ? [] : lengthTraits("extent", LENGTHS.rim, outer.unknowns, outer.drawn, outer.measure);

    const from = geometry.position(axis.a);
    const [x, y] = normalize2(sub2(geometry.position(axis.b), from));
    const out: Vec2 = cross2([x, y], sub2(geometry.position(outer.point), from)) < 0 ? [y, -x] : [-y, x];
    const others = sides.flatMap(({ a, b }) => {
      const [low, high] = corners.filter(({ point }) => point === a || point === b);
      if (!low || !high || low.drawn < bore + near) return [];
      const step = high.drawn - low.drawn;
      if (step >= near) {
        const terms = [...alongTerms(high.point, out), ...alongTerms(low.point, out, -1)];
        return [leastTrait("gap", ROOM.collar, COLLAR_LEFT, step, terms, [], at)];
      }
      const isRim = !isWall && high.drawn > outer.drawn - near;
      return isRim ? [] : lengthTraits("gap", LENGTHS.hub, low.unknowns, low.drawn, low.measure);
    });
    return nearest.concat(rim.map(atOnePrice), others);
  });
}

/** Much costs hardly more than a little: it stays as it is, or changes by all that suits the rest. */
function atOnePrice(trait: Trait): Trait {
  if (trait.kind !== "length") return trait;
  const measure: Trait["measure"] = (valueOf, slopes) => {
    const change = trait.measure(valueOf, slopes);
    const whole = Math.abs(change) + LITTLE;
    for (let i = 0; i < trait.unknowns.length; i++) slopes[i] = ((slopes[i] ?? 0) * LITTLE) / whole ** 2;
    return change / whole;
  };
  return { ...trait, measure };
}
