import { cross2, dot2, normalize2, scale2, sub2 } from "#foundation/basics/math/vec2.ts";

import type { Drawing, DrawnLine, Shape } from "../../drawing/drawing.ts";
import type { Layout } from "../../drawing/layout.ts";
import { alongTerms, type Outline } from "../../drawing/outline.ts";
import { leastTrait, lengthTraits, scaleSlopes } from "../../least-change/prices.ts";
import type { Measured, Trait } from "../../least-change/trait.ts";
import { LENGTHS, PLACES, ROOM } from "../../least-change/weights.ts";
import type { SolverLine } from "../../problem/unknowns.ts";
import { lineDistance } from "../measures.ts";
import { changeTrait } from "../trait-kinds.ts";

/** Of its radius, from which on a rim's change costs more than half of that. */
const LITTLE = 0.02;
/** The share of its height that a collar or a taper keeps while other radii can give way. */
const COLLAR_LEFT = 0.25;

/** By shape, the dashed line on or beside which it lies, as half the section of a turned part does. */
export function sectionAxes(
  { geometry, lines, near }: Drawing,
  { outlines, frameOf }: Layout,
): ReadonlyMap<Shape, SolverLine> {
  const isBeside = ({ spots }: Outline, { a, b }: SolverLine): boolean => {
    const from = geometry.position(a);
    const way = normalize2(sub2(geometry.position(b), from));
    const across = spots.map(({ place }) => cross2(way, sub2(place, from)));
    return across.every((distance) => distance > -near) || across.every((distance) => distance < near);
  };
  const drawn = new Set(outlines.map(({ shape }) => shape));
  const dashed = lines.filter(({ isHelper }) => isHelper);
  return new Map(
    outlines.flatMap((outline) => {
      // The dashed lines of other outlines are their own.
      const free = dashed.filter(({ shape }) => shape === outline.shape || !drawn.has(shape));
      const axis = frameOf(outline) ? undefined : free.find((line) => isBeside(outline, line));
      return axis ? [[outline.shape, axis] as const] : [];
    }),
  );
}

/**
 * What a turned part is measured by: how far its corners are from its axis. The one at the bore gives way last. The rim stays
 * where it is when a bore, a hub or a web changes, but that of a pot goes along with its wall.
 */
export function radiusTraits(
  drawing: Drawing,
  axes: ReadonlyMap<Shape, SolverLine>,
  wallSides: ReadonlySet<string>,
): readonly Trait[] {
  const { at, lines, size, near } = drawing;
  return [...axes].flatMap(([shape, axis]) => {
    const sides = lines.filter((line) => line.shape === shape && !line.isHelper);
    // From the bore outwards.
    const [bore, ...others] = [...new Set(sides.flatMap(({ a, b }) => [a, b]))]
      .map((corner) => lineDistance([corner], axis, at))
      .toSorted((one, other) => one.drawn - other.drawn);
    const rim = others.pop();
    if (!bore || !rim) return [];
    const keepRadius = (weight: number, radius: Measured): readonly Trait[] =>
      radius.drawn < near
        ? [changeTrait("alignment", PLACES.onAxis / size, radius, 0)]
        : lengthTraits("extent", weight, radius);
    const isPot = sides.some(({ id }) => wallSides.has(id));
    return keepRadius(LENGTHS.outline, bore).concat(
      others.flatMap((corner) => keepRadius(LENGTHS.sectionCorner, corner)),
      isPot ? [] : keepRadius(LENGTHS.rim, rim).map(atOnePrice),
      collarTraits(drawing, sides, axis),
    );
  });
}

/** Some is left of each step to or from the axis: otherwise a collar would get lost, or a taper turn over. */
function collarTraits(
  { geometry, at, near }: Drawing,
  sides: readonly DrawnLine[],
  axis: SolverLine,
): readonly Trait[] {
  const [x, y] = normalize2(sub2(geometry.position(axis.b), geometry.position(axis.a)));
  return sides.flatMap(({ a, b }) => {
    const step = dot2(sub2(geometry.position(b), geometry.position(a)), [-y, x]);
    const way = scale2([-y, x], Math.sign(step));
    const terms = [...alongTerms(b, way), ...alongTerms(a, way, -1)];
    return Math.abs(step) < near ? [] : leastTrait(ROOM.collar, COLLAR_LEFT, { distance: Math.abs(step), terms }, at);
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
