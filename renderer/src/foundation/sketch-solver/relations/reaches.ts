import { dist2, normalize2, sub2 } from "#foundation/basics/math/vec2.ts";
import { leftNormal } from "#foundation/sketch-edit/left-normal.ts";

import type { Drawing, DrawnArc, Measured } from "../drawing/drawing.ts";
import {
  cornerSpot,
  distanceBetween,
  distanceFrom,
  lengthOf,
  together,
  turnOf,
  valueMeasured,
} from "../drawing/measures.ts";
import { SAME_PLACE } from "../drawing/places.ts";
import { keep, keepTurn } from "../least-change/prices.ts";
import type { Trait } from "../least-change/trait.ts";
import { PLACES, TURNS } from "../least-change/weights.ts";
import type { Shape } from "../problem/drawn-shapes.ts";
import type { SolverPoint } from "../problem/unknowns.ts";

import { ABOUT_EQUAL, type Equal } from "./equals.ts";

/** A line that passes the centre by a greater share of the radius almost touches the disc. */
const ALMOST_TOUCHING = 0.8;

/** How far out something is in a disc: a hole, or a line that ends on it, as flats and the sides of handles do. */
export interface Reach {
  readonly middle: SolverPoint;
  readonly distance: Measured;
  /** A change costs by shares of this. */
  readonly size: number;
  /** The disc with whose rim it goes further out. */
  readonly growsWith: DrawnArc | undefined;
  /** Of a hole, which also stays in its direction. */
  readonly turn?: Trait;
  /** What goes along with the disc as a whole. */
  readonly carried: Shape | undefined;
}

export const reachesOf = (drawing: Drawing): readonly Reach[] => [
  ...holeReaches(drawing),
  ...repeatedReaches(drawing),
  ...lineReaches(drawing),
];

/** To circles that lie in a disc or on its rim. */
function holeReaches({ arcs, discs, geometry, at }: Drawing): readonly Reach[] {
  const bySize = [...discs].toSorted((one, other) => at(one.radius) - at(other.radius));
  const holes = arcs.filter(({ isCircle, isHelper }) => isCircle && !isHelper);
  return holes.flatMap(({ shape, center, radius }): readonly Reach[] => {
    const distanceTo = (point: SolverPoint): number => dist2(geometry.position(point), geometry.position(center));
    // The smallest one. In a helper circle only its rim counts, as of a bolt circle: that of a polygon holds nothing.
    const disc = bySize.find((each) => {
      const beyond = distanceTo(each.center) - at(each.radius);
      return at(each.radius) > at(radius) && (each.isHelper ? Math.abs(beyond) : beyond) < at(radius);
    });
    if (!disc) return [];
    const spoke = { a: disc.center, b: center };
    const distance = lengthOf(spoke, at);
    const reach = { middle: disc.center, distance, growsWith: disc, carried: shape };
    // What is in the middle has no direction to stay in.
    const isInMiddle = distance.drawn < SAME_PLACE;
    const turn = keepTurn(TURNS.holeInDisc, turnOf(spoke, at));
    return [isInMiddle ? { ...reach, size: at(radius) } : { ...reach, size: distance.drawn, turn }];
  });
}

/** To what lies in an outline and is repeated about a point. */
function repeatedReaches({ sketch, geometry, outlines, shapeOf, at }: Drawing): readonly Reach[] {
  const turned = sketch.constraints.flatMap(({ kind, refs }) => (kind === "rotate" ? [refs] : []));
  const copies = new Set(turned.map(([, copy]) => copy));
  const middles = new Map(
    turned.flatMap(([source = "", , center]) => {
      const middle = geometry.point(center);
      return middle && !copies.has(source) ? [[shapeOf(source), middle] as const] : [];
    }),
  );
  return outlines.flatMap(({ shape, frame, middle: own }): readonly Reach[] => {
    const middle = middles.get(shape);
    if (!frame || !middle) return [];
    const from = cornerSpot(middle, geometry.position(middle));
    const out = normalize2(sub2(own.place, from.place));
    const distance = distanceBetween(from, own, out, at);
    const turn = keep("form", TURNS.holeInDisc, distanceBetween(from, own, leftNormal(out), at), distance.drawn);
    return [{ middle, distance, size: distance.drawn, growsWith: undefined, turn, carried: shape }];
  });
}

/** To lines that end on a disc. Flats and belts go along with its rim; the sides of handles stay where they are. */
const lineReaches = ({ at, lines, arcs, discAt }: Drawing): readonly Reach[] =>
  lines.flatMap((line) => {
    const [first, last] = [discAt(line.a), discAt(line.b)];
    const isFlat = first === last;
    return [...new Set([first, last])].flatMap((disc): readonly Reach[] => {
      if (!disc) return [];
      const size = at(disc.radius);
      const distance = distanceFrom(line, disc.center, at);
      const almostTouches = distance.drawn > ALMOST_TOUCHING * size;
      const isInRoundEnd = arcs.some(({ isCircle, center }) => !isCircle && center === disc.center);
      // A disc's own sides aren't carried, nor are polygons in helper circles that are free to move.
      const isCarried = disc.shape !== line.shape && (isInRoundEnd || !disc.isHelper);
      const carried = isCarried ? line.shape : undefined;
      return [{ middle: disc.center, distance, size, growsWith: isFlat || almostTouches ? disc : undefined, carried }];
    });
  });

export function reachTraits({ distance, size, growsWith, turn }: Reach, { at }: Drawing): readonly Trait[] {
  const share = growsWith ? distance.drawn / at(growsWith.radius) : 0;
  const kept = growsWith ? together([distance, 1], [valueMeasured(growsWith.radius, at), -share]) : distance;
  return [keep("form", PLACES.reach, kept, size), ...(turn ? [turn] : [])];
}

/** Holes on one bolt circle, and both sides of a handle. */
export const equalReaches = (reaches: readonly Reach[]): readonly Equal[] =>
  reaches.map(({ middle, distance, turn }) => ({
    among: [middle, turn === undefined],
    measured: distance,
    tolerance: ABOUT_EQUAL * distance.drawn,
    weight: PLACES.equalReaches,
  }));
