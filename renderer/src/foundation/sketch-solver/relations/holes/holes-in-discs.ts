import { dist2 } from "#foundation/basics/math/vec2.ts";
import { groupAlike } from "#foundation/basics/values/group-alike.ts";

import type { Drawing, Shape } from "../../drawing/drawing.ts";
import { EXACT } from "../../drawing/outline.ts";
import type { Trait } from "../../least-change/trait.ts";
import { LENGTHS, PLACES, TURNS } from "../../least-change/weights.ts";
import type { SolverCircle, SolverLine } from "../../problem/unknowns.ts";
import type { Discs } from "../arcs/discs.ts";
import { lengthOf, sumMeasured, together } from "../measures.ts";
import { changeTrait, stretchTraits, turnTraits } from "../trait-kinds.ts";

/** A share of how far out they are: by hand that is hardly ever the same. */
const SAME_RING = 0.04;

/** The centre of a circle that lies free in a disc or on its rim, or is repeated about a point. */
export interface HoleInDisc {
  readonly shape: Shape;
  /** The smallest disc around another middle, which may be a helper circle; of a pattern, only the point. */
  readonly disc: Pick<SolverCircle, "center"> & Partial<SolverCircle>;
  /** From the middle of the disc to the hole. */
  readonly spoke: SolverLine;
  readonly reach: number;
}

export function holesInDiscs({ sketch, geometry, points, at }: Drawing, allDiscs: Discs): readonly HoleInDisc[] {
  const discs = [...allDiscs.values()].toSorted((one, other) => at(one.radius) - at(other.radius));
  const circles = sketch.entities.flatMap((entity) =>
    entity.kind === "circle" && entity.construction !== true ? (geometry.circle(entity.id) ?? []) : [],
  );
  const patterns = (sketch.patterns ?? []).flatMap((pattern) => {
    const center = pattern.kind === "circular" ? geometry.point(pattern.center) : undefined;
    return center ? [{ center, repeated: pattern.sources.map((id) => geometry.circle(id)?.center) }] : [];
  });
  return points.flatMap(({ point, shape }) => {
    const hole = circles.find(({ center }) => center === point);
    if (!hole) return [];
    const size = at(hole.radius);
    const reachFrom = ({ center }: Pick<SolverCircle, "center">): number =>
      dist2(geometry.position(center), geometry.position(point));
    const isIn = (disc: SolverCircle): boolean =>
      at(disc.radius) > size && reachFrom(disc) > EXACT && reachFrom(disc) < at(disc.radius) + size;
    const disc = discs.find(isIn) ?? patterns.find(({ repeated }) => repeated.includes(point));
    return disc ? [{ shape, disc, spoke: { a: disc.center, b: point }, reach: reachFrom(disc) }] : [];
  });
}

/** In which direction a hole lies from the middle of its disc. As that grows, it goes out. */
export function holeInDiscTraits({ at }: Drawing, { disc: { radius }, spoke, reach }: HoleInDisc): readonly Trait[] {
  if (radius === undefined)
    return [
      ...turnTraits(TURNS.circularPattern, spoke, at),
      ...stretchTraits("gap", LENGTHS.circularPattern, spoke, at),
    ];
  const growth = together([lengthOf(spoke, at), 1 / reach], [sumMeasured([[radius, 1]], at), -1 / at(radius)]);
  return [...turnTraits(TURNS.holeInDisc, spoke, at), changeTrait("gap", PLACES.holeInDisc, growth)];
}

/** Holes that are as far out in their disc go out together: one of them may have been given its distance. */
export function boltCircleTraits({ at }: Drawing, holes: readonly HoleInDisc[]): readonly Trait[] {
  const areInRing = (one: HoleInDisc, other: HoleInDisc): boolean =>
    one.disc === other.disc && Math.abs(one.reach - other.reach) < SAME_RING * one.reach;
  return groupAlike(holes, areInRing).flatMap((ring) =>
    ring.map((hole, i) => {
      const former = ring.at(i - 1) ?? hole;
      const growth = together(
        [lengthOf(former.spoke, at), 1 / former.reach],
        [lengthOf(hole.spoke, at), -1 / hole.reach],
      );
      return changeTrait("alike", PLACES.boltCircle, growth);
    }),
  );
}
