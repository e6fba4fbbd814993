import { dist2 } from "#foundation/basics/math/vec2.ts";
import { groupAlike } from "#foundation/basics/values/group-alike.ts";

import type { Drawing } from "../../drawing/drawing.ts";
import { EXACT } from "../../drawing/outline.ts";
import type { Shape } from "../../drawing/shape.ts";
import type { Trait } from "../../least-change/trait.ts";
import { LENGTHS, PLACES, TURNS } from "../../least-change/weights.ts";
import type { SolverCircle, SolverLine, SolverPoint } from "../../problem/unknowns.ts";
import type { Discs } from "../arcs/discs.ts";
import { lengthOf, sumMeasured, together } from "../measures.ts";
import { changeTrait, stretchTraits, turnTraits } from "../trait-kinds.ts";

/** A circle that lies in a disc or on its rim, but not in its middle, or is repeated about a point. */
export interface HoleInDisc {
  readonly shape: Shape;
  /** The smallest one, which may be a helper circle; of a pattern, only the point. */
  readonly disc: Pick<SolverCircle, "center"> & Partial<SolverCircle>;
  /** From the middle of the disc to that of the hole. */
  readonly spoke: SolverLine;
  readonly reach: number;
}

/** The share by which holes on one bolt circle may differ in how far out they are: by hand they hardly ever are the same. */
const SAME_REACH = 0.04;

export function holesInDiscs(drawing: Drawing, allDiscs: Discs): readonly HoleInDisc[] {
  const { sketch, geometry, points, at } = drawing;
  const circles = sketch.entities.flatMap((entity) =>
    entity.kind === "circle" && entity.construction !== true ? (geometry.circle(entity.id) ?? []) : [],
  );
  const discs = [...allDiscs.values()].toSorted((one, other) => at(one.radius) - at(other.radius));
  const patterns = circularPatterns(drawing);
  const reachFrom = (center: SolverPoint, hole: SolverPoint): number =>
    dist2(geometry.position(center), geometry.position(hole));
  const isIn = ({ center, radius }: SolverCircle, disc: SolverCircle): boolean => {
    const reach = reachFrom(disc.center, center);
    return at(disc.radius) > at(radius) && reach > EXACT && reach < at(disc.radius) + at(radius);
  };
  return points.flatMap(({ point, shape }) => {
    const hole = circles.find(({ center }) => center === point);
    if (!hole) return [];
    const disc = discs.find((each) => isIn(hole, each)) ?? patterns.find(({ repeated }) => repeated.includes(point));
    return disc ? [{ shape, disc, spoke: { a: disc.center, b: point }, reach: reachFrom(disc.center, point) }] : [];
  });
}

const circularPatterns = ({ sketch, geometry }: Drawing) =>
  (sketch.patterns ?? []).flatMap((pattern) => {
    const center = pattern.kind === "circular" ? geometry.point(pattern.center) : undefined;
    return center ? [{ center, repeated: pattern.sources.map((id) => geometry.circle(id)?.center) }] : [];
  });

/** A hole stays in its direction from the middle of its disc. As that grows, it goes out. */
export function holeInDiscTraits({ at }: Drawing, { disc: { radius }, spoke, reach }: HoleInDisc): readonly Trait[] {
  if (radius === undefined)
    return [
      ...turnTraits(TURNS.circularPattern, spoke, at),
      ...stretchTraits("gap", LENGTHS.circularPattern, spoke, at),
    ];
  const growth = together([lengthOf(spoke, at), 1 / reach], [sumMeasured([[radius, 1]], at), -1 / at(radius)]);
  return [...turnTraits(TURNS.holeInDisc, spoke, at), changeTrait("gap", PLACES.holeInDisc, growth)];
}

/** Holes on one bolt circle go out together: one of them may have been given its distance. */
export function boltCircleTraits({ at }: Drawing, holes: readonly HoleInDisc[]): readonly Trait[] {
  const areOnOneCircle = (one: HoleInDisc, other: HoleInDisc): boolean =>
    one.disc === other.disc && Math.abs(one.reach - other.reach) < SAME_REACH * one.reach;
  return groupAlike(holes, areOnOneCircle).flatMap((boltCircle) =>
    boltCircle.map((hole, i) => {
      const former = boltCircle.at(i - 1) ?? hole;
      const growth = together(
        [lengthOf(former.spoke, at), 1 / former.reach],
        [lengthOf(hole.spoke, at), -1 / hole.reach],
      );
      return changeTrait("alike", PLACES.boltCircle, growth);
    }),
  );
}
