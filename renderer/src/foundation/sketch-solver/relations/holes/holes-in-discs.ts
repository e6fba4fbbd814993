import { dist2, scale2, sub2 } from "#foundation/basics/math/vec2.ts";

import type { Drawing } from "../../drawing/drawing.ts";
import { alongTerms, EXACT } from "../../drawing/outline.ts";
import type { Shape } from "../../drawing/shape.ts";
import type { Term } from "../../drawing/terms.ts";
import type { Trait } from "../../least-change/trait.ts";
import { PLACES, TURNS } from "../../least-change/weights.ts";
import type { SolverCircle, SolverLine, SolverPoint } from "../../problem/unknowns.ts";
import type { Discs } from "../arcs/discs.ts";
import { placeTrait, turnTraits } from "../trait-kinds.ts";

import type { Distance } from "./distances.ts";

/** A circle that lies in a disc or on its rim, but not in its middle, or is repeated about a point. */
export interface HoleInDisc {
  readonly shape: Shape;
  /** From the middle of the disc or the pattern to that of the hole. */
  readonly spoke: SolverLine;
  /** The smallest one, which may be a helper circle. */
  readonly disc: SolverCircle | undefined;
}

export function holesInDiscs({ sketch, arcs, geometry, at }: Drawing, allDiscs: Discs): readonly HoleInDisc[] {
  const discs = [...allDiscs.values()].toSorted((one, other) => at(one.radius) - at(other.radius));
  const patterns = (sketch.patterns ?? []).flatMap((pattern) => {
    const center = pattern.kind === "circular" ? geometry.point(pattern.center) : undefined;
    return center ? [{ center, sources: pattern.sources }] : [];
  });
  const holes = arcs.filter(({ isCircle, isHelper }) => isCircle && !isHelper);
  return holes.flatMap(({ id, shape, center: b, radius }) => {
    const reachFrom = (a: SolverPoint): number => dist2(geometry.position(a), geometry.position(b));
    const isIn = (disc: SolverCircle): boolean => {
      const reach = reachFrom(disc.center);
      return at(disc.radius) > at(radius) && reach > EXACT && reach < at(disc.radius) + at(radius);
    };
    const disc = discs.find(isIn);
    const a = disc?.center ?? patterns.find(({ sources }) => sources.includes(id))?.center;
    return a && reachFrom(a) > EXACT ? [{ shape, disc, spoke: { a, b } }] : [];
  });
}

/** A hole stays in its direction from the middle of its disc. As that grows, it goes out. */
export function holeInDiscTraits(drawing: Drawing, hole: HoleInDisc): readonly Trait[] {
  const { at } = drawing;
  const { disc, spoke } = hole;
  const { distance, terms } = reachOf(drawing, hole);
  const growth: readonly Term[] = disc ? [[disc.radius, -distance / at(disc.radius)]] : [];
  return [
    ...turnTraits(TURNS.holeInDisc, spoke, at),
    placeTrait("gap", PLACES.holeInDisc, [...terms, ...growth], distance, at),
  ];
}

/** How far out it is. */
export function reachOf({ geometry }: Drawing, { spoke: { a, b } }: HoleInDisc): Distance {
  const way = sub2(geometry.position(b), geometry.position(a));
  const distance = Math.hypot(...way);
  const out = scale2(way, 1 / distance);
  return {
    kind: "reach",
    base: a,
    width: 2 * distance,
    distance,
    terms: [...alongTerms(a, out, -1), ...alongTerms(b, out)],
  };
}
