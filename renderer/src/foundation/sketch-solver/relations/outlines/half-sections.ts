import { cross2, normalize2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import type { Drawing, Shape } from "../../drawing/drawing.ts";
import type { Layout } from "../../drawing/layout.ts";
import { alongTerms, type Outline } from "../../drawing/outline.ts";
import { leastTrait, lengthTraits, scaleSlopes } from "../../least-change/prices.ts";
import type { Trait } from "../../least-change/trait.ts";
import { LENGTHS, PLACES, ROOM } from "../../least-change/weights.ts";
import type { SolverLine } from "../../problem/unknowns.ts";
import { lineDistance } from "../trait-kinds.ts";

/** Of its radius, from which on a rim's change costs more than half of that. */
const LITTLE = 0.02;
/** The share of its height that a collar or a taper keeps while other radii can give way. */
const COLLAR_LEFT = 0.25;

/** By shape, the dashed line on or beside which it lies, as half the section of a turned part does. */
export function sectionAxes(
  { geometry, lines, near }: Drawing,
  { outlines, frameOf }: Layout,
): ReadonlyMap<Shape, SolverLine> {
  const drawn = new Set(outlines.map(({ shape }) => shape));
  const isBeside = ({ spots }: Outline, { a, b }: SolverLine): boolean => {
    const from = geometry.position(a);
    const way = normalize2(sub2(geometry.position(b), from));
    const across = spots.map(({ place }) => cross2(way, sub2(place, from)));
    return Math.min(...across) > -near || Math.max(...across) < near;
  };
  return new Map(
    outlines.flatMap((outline) => {
      const axis = lines.find(
        (line) => line.isHelper && (line.shape === outline.shape || !drawn.has(line.shape)) && isBeside(outline, line),
      );
      return axis && !frameOf(outline) ? [[outline.shape, axis] as const] : [];
    }),
  );
}

/**
 * What a turned part is measured by: how far its section is from its axis. The corner there or at the bore gives way last.
 * The rim stays where it is when a bore, a hub or a web changes, but for a collar that would be lost below it. That of a
 * pot goes along with its wall.
 */
export function radiusTraits(
  { geometry, at, lines, size, near }: Drawing,
  axes: ReadonlyMap<Shape, SolverLine>,
  wallSides: ReadonlySet<string>,
): readonly Trait[] {
  return [...axes].flatMap(([shape, axis]) => {
    const sides = lines.filter((line) => line.shape === shape && !line.isHelper);
    const corners = [...new Set(sides.flatMap(({ a, b }) => [a, b]))]
      .map((point) => Object.assign({ point }, lineDistance([point], axis, at)))
      .toSorted((one, other) => one.drawn - other.drawn);
    const [inner, outer] = [corners[0], corners.at(-1)];
    if (!inner || !outer) return [];
    const { unknowns, drawn: bore, measure } = inner;
    const nearest: readonly Trait[] =
      bore < near
        ? [{ kind: "other", about: "alignment", weight: PLACES.onAxis / size, unknowns, measure }]
        : lengthTraits("extent", LENGTHS.outline, unknowns, bore, measure);
    const isWall = sides.some(({ id }) => wallSides.has(id));
    const rim = isWall
      ? []
      : lengthTraits("extent", LENGTHS.rim, outer.unknowns, outer.drawn, outer.measure).map(atOnePrice);

    const [x, y] = normalize2(sub2(geometry.position(axis.b), geometry.position(axis.a)));
    const others = sides.flatMap(({ a, b }) => {
      const [low, high] = corners.filter(({ point }) => point === a || point === b);
      if (!low || !high || low.drawn < bore + near) return [];
      const step = high.drawn - low.drawn;
      if (step < near)
        return !isWall && high.drawn > outer.drawn - near
          ? []
          : lengthTraits("gap", LENGTHS.side, low.unknowns, low.drawn, low.measure);
      const isLeft = cross2([x, y], sub2(geometry.position(high.point), geometry.position(low.point))) > 0;
      const out: Vec2 = isLeft ? [-y, x] : [y, -x];
      const terms = [...alongTerms(high.point, out), ...alongTerms(low.point, out, -1)];
      return [leastTrait("gap", ROOM.collar, COLLAR_LEFT, step, terms, [], at)];
    });
    return nearest.concat(rim, others);
  });
}

/** Much costs hardly more than a little: it stays as it is, or changes by all that suits the rest. */
function atOnePrice(trait: Trait): Trait {
  if (trait.kind !== "length") return trait;
  const measure: Trait["measure"] = (valueOf, slopes) => {
    const change = trait.measure(valueOf, slopes);
    const whole = Math.abs(change) + LITTLE;
    scaleSlopes(slopes, trait.unknowns.length, LITTLE / whole ** 2);
    return change / whole;
  };
  return { ...trait, measure };
}
