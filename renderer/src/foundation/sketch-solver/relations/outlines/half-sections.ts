import { cross2, dot2, normalize2, scale2, sub2 } from "#foundation/basics/math/vec2.ts";

import type { Drawing, DrawnLine } from "../../drawing/drawing.ts";
import type { Layout } from "../../drawing/layout.ts";
import { alongTerms, type Outline } from "../../drawing/outline.ts";
import type { Shape } from "../../drawing/shape.ts";
import { leastTrait, lengthTraits, scaleSlopes } from "../../least-change/prices.ts";
import type { Measured, Trait } from "../../least-change/trait.ts";
import { LENGTHS, PLACES, ROOM } from "../../least-change/weights.ts";
import type { SolverLine } from "../../problem/unknowns.ts";
import { lineDistance } from "../measures.ts";
import { changeTrait } from "../trait-kinds.ts";

/** A rim that changes by this share costs half the full price; any larger change costs nearly all of it. */
const HALF_PRICED = 0.02;
/** The share of its height that a collar or a taper keeps while other radii can give way. */
const COLLAR_LEFT = 0.25;

/** By shape, the axis of a turned part of which half the section is drawn: a dashed line on or beside which it lies. */
export function sectionAxes(drawing: Drawing, { outlines, frameOf }: Layout): ReadonlyMap<Shape, SolverLine> {
  const shapes = new Set(outlines.map(({ shape }) => shape));
  const dashed = drawing.lines.filter(({ isHelper }) => isHelper);
  return new Map(
    outlines.flatMap((outline) => {
      // A window beside the dashed line in the middle of a plate is no half section.
      if (frameOf(outline)) return [];
      // The dashed lines of other outlines are their own.
      const free = dashed.filter(({ shape }) => shape === outline.shape || !shapes.has(shape));
      const axis = free.find((line) => isBeside(drawing, outline, line));
      return axis ? [[outline.shape, axis] as const] : [];
    }),
  );
}

function isBeside({ geometry, near }: Drawing, { spots }: Outline, { a, b }: SolverLine): boolean {
  const from = geometry.position(a);
  const way = normalize2(sub2(geometry.position(b), from));
  const across = spots.map(({ place }) => cross2(way, sub2(place, from)));
  return across.every((distance) => distance > -near) || across.every((distance) => distance < near);
}

/**
 * What a turned part is measured by: how far its corners are from its axis. The one at the bore gives way last. The rim stays
 * where it is when a bore, a hub or a web changes, but that of a pot goes along with its slanting wall.
 */
export function radiusTraits(
  drawing: Drawing,
  axes: ReadonlyMap<Shape, SolverLine>,
  wallSides: ReadonlySet<string>,
): readonly Trait[] {
  return [...axes].flatMap(([shape, axis]) => {
    const sides = drawing.lines.filter((line) => line.shape === shape && !line.isHelper);
    const corners = [...new Set(sides.flatMap(({ a, b }) => [a, b]))];
    const [bore, ...others] = corners
      .map((corner) => lineDistance([corner], axis, drawing.at))
      .toSorted((one, other) => one.drawn - other.drawn);
    const rim = others.pop();
    if (!bore || !rim) return [];
    const hasSlantingWall = sides.some(({ id }) => wallSides.has(id));
    return [
      keepRadius(drawing, LENGTHS.outline, bore),
      others.flatMap((corner) => keepRadius(drawing, LENGTHS.sectionCorner, corner)),
      hasSlantingWall ? [] : keepRadius(drawing, LENGTHS.rim, rim).map(atOnePrice),
      sides.flatMap((side) => keepCollar(drawing, side, axis)),
    ].flat();
  });
}

function keepRadius({ size, near }: Drawing, weight: number, radius: Measured): readonly Trait[] {
  const isOnAxis = radius.drawn < near;
  return isOnAxis
    ? [changeTrait("alignment", PLACES.onAxis / size, radius, 0)]
    : lengthTraits("extent", weight, radius);
}

/** Much costs hardly more than a little: it stays as it is, or changes by all that suits the rest. */
function atOnePrice(trait: Trait): Trait {
  if (trait.kind !== "length") return trait;
  const measure: Trait["measure"] = (valueOf, slopes) => {
    const change = trait.measure(valueOf, slopes);
    const whole = Math.abs(change) + HALF_PRICED;
    scaleSlopes(slopes, trait.unknowns.length, HALF_PRICED / whole ** 2);
    return change / whole;
  };
  return { ...trait, measure };
}

/** Some is left of each step to or from the axis: otherwise a collar would get lost, or a taper turn over. */
function keepCollar({ geometry, at, near }: Drawing, { a, b }: DrawnLine, axis: SolverLine): readonly Trait[] {
  const [x, y] = normalize2(sub2(geometry.position(axis.b), geometry.position(axis.a)));
  const step = dot2(sub2(geometry.position(b), geometry.position(a)), [-y, x]);
  const height = Math.abs(step);
  if (height < near) return [];
  const way = scale2([-y, x], Math.sign(step));
  const terms = [...alongTerms(b, way), ...alongTerms(a, way, -1)];
  return [leastTrait(ROOM.collar, COLLAR_LEFT, { distance: height, terms }, at)];
}
