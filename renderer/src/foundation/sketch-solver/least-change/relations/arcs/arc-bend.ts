import { cross2, dot2, sub2 } from "#foundation/basics/math/vec2.ts";
import type { ArcEntity } from "#foundation/model/sketch/sketch.ts";

import type { ValueOf } from "../../../problem/equations.ts";
import type { SolverGeometry } from "../../../problem/solver-geometry.ts";
import { lengthTraits, type Trait } from "../../trait.ts";
import { SHARES, TURNS } from "../../weights.ts";

/** Radians; half circles have about that, too. */
export const MORE_THAN_HALF = Math.PI + 1e-6;
/** Where heads and bays begin; what turns less is rather a bent side. */
const ALMOST_HALF = 0.75 * Math.PI;
/** Square millimetres. */
const LEAST = 1e-12;

export const isMoreThanHalf = (geometry: SolverGeometry, arc: ArcEntity): boolean =>
  openingOf(geometry, arc) > MORE_THAN_HALF;

/** Or more. */
export const isAlmostHalf = (geometry: SolverGeometry, arc: ArcEntity): boolean =>
  openingOf(geometry, arc) > ALMOST_HALF;

/** From its start to its end, seen from the centre. */
export function openingOf(geometry: SolverGeometry, { center, start, end }: ArcEntity): number {
  const [from, to] = [start, end].map((id) => {
    const spoke = geometry.lineBetween(center, id);
    return spoke && sub2(geometry.position(spoke.b), geometry.position(spoke.a));
  });
  if (!from || !to) return 0;
  const angle = Math.atan2(cross2(from, to), dot2(from, to));
  return angle < 0 ? angle + 2 * Math.PI : angle;
}

/** How much an arc is bent, whatever its size. */
export function openingTraits(weight: number, geometry: SolverGeometry, arc: ArcEntity): readonly Trait[] {
  const opening = openingMeasure(geometry, arc);
  return opening ? lengthTraits("form", weight, opening.unknowns, openingOf(geometry, arc), opening.measure) : [];
}

/** A bow mustn't become a bulb, which runs through the sides that it ends on. */
export function bulbTraits(geometry: SolverGeometry, arc: ArcEntity): readonly Trait[] {
  const opening = openingMeasure(geometry, arc);
  if (!opening) return [];
  const measure: Trait["measure"] = (valueOf, slopes) => opening.measure(valueOf, slopes) - Math.PI;
  return [{ kind: "least length", about: "form", weight: TURNS.bulb, unknowns: opening.unknowns, measure }];
}

function openingMeasure(geometry: SolverGeometry, arc: ArcEntity): Pick<Trait, "unknowns" | "measure"> | undefined {
  const [center, start, end] = [arc.center, arc.start, arc.end].map((id) => geometry.point(id));
  if (!center || !start || !end) return undefined;
  const drawn = openingOf(geometry, arc);
  const measure: Trait["measure"] = (valueOf, slopes) => {
    const [x, y] = [valueOf(center.x), valueOf(center.y)];
    const [fromX, fromY, toX, toY] = [
      valueOf(start.x) - x,
      valueOf(start.y) - y,
      valueOf(end.x) - x,
      valueOf(end.y) - y,
    ];
    const [first, last] = [fromX ** 2 + fromY ** 2 || LEAST, toX ** 2 + toY ** 2 || LEAST];
    slopes[0] = fromY / first;
    slopes[1] = -fromX / first;
    slopes[2] = -toY / last;
    slopes[3] = toX / last;
    slopes[4] = -slopes[0] - slopes[2];
    slopes[5] = -slopes[1] - slopes[3];
    const change = Math.atan2(fromX * toY - fromY * toX, fromX * toX + fromY * toY) - drawn;
    return drawn + change - 2 * Math.PI * Math.round(change / (2 * Math.PI));
  };
  return { unknowns: [start.x, start.y, end.x, end.y, center.x, center.y], measure };
}

/** How far an arc of at most half a turn stands out from the straight way between its ends. */
function depthTraits(weight: number, geometry: SolverGeometry, arc: ArcEntity, at: ValueOf): readonly Trait[] {
  const [center, start, end] = [arc.center, arc.start, arc.end].map((id) => geometry.point(id));
  if (!center || !start || !end) return [];
  const measure: Trait["measure"] = (valueOf, slopes) => {
    const [x, y] = [valueOf(start.x), valueOf(start.y)];
    const [toX, toY, overX, overY] = [
      valueOf(center.x) - x,
      valueOf(center.y) - y,
      valueOf(end.x) - x,
      valueOf(end.y) - y,
    ];
    const radius = Math.hypot(toX, toY) || LEAST;
    const chord = Math.hypot(overX, overY) || LEAST;
    const [alongX, alongY] = [overX / chord, overY / chord];
    const height = alongX * toY - alongY * toX;
    const along = alongX * toX + alongY * toY;
    // The centre's distance from the chord changes across it, and as the chord turns.
    const share = along / chord;
    slopes[4] = toX / radius + alongY;
    slopes[5] = toY / radius - alongX;
    slopes[2] = -share * alongY;
    slopes[3] = share * alongX;
    slopes[0] = -slopes[4] - slopes[2];
    slopes[1] = -slopes[5] - slopes[3];
    return radius - height;
  };
  const drawn = measure(at, new Float64Array(6));
  return lengthTraits("form", weight, [start.x, start.y, end.x, end.y, center.x, center.y], drawn, measure);
}

/** Between ends that part an arc gets flatter rather than deeper, and between those that close up flatter, too. */
export const bendTraits = (weight: number, geometry: SolverGeometry, arc: ArcEntity, at: ValueOf): readonly Trait[] =>
  [...openingTraits(weight, geometry, arc), ...depthTraits(weight, geometry, arc, at)]
    .filter(({ kind }) => kind === "length")
    .map((trait) => yielding(trait, SHARES.flatterBow));

/** Gets smaller for a share of what it costs to get larger. */
export function yielding(trait: Trait, share: number): Trait {
  const measure: Trait["measure"] = (valueOf, slopes) => {
    const change = trait.measure(valueOf, slopes);
    if (change >= 0) return change;
    trait.unknowns.forEach((_, i) => (slopes[i] = (slopes[i] ?? 0) * share));
    return change * share;
  };
  return Object.assign({}, trait, { measure });
}
