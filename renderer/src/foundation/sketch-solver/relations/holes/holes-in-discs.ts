import { dist2 } from "#foundation/basics/math/vec2.ts";
import { groupAlike } from "#foundation/basics/values/group-alike.ts";

import type { Drawing, DrawnPoint } from "../../drawing/drawing.ts";
import { EXACT } from "../../drawing/outline.ts";
import type { Trait } from "../../least-change/trait.ts";
import { LENGTHS, PLACES, TURNS } from "../../least-change/weights.ts";
import type { SolverCircle, SolverLine } from "../../problem/unknowns.ts";
import type { Discs } from "../arcs/discs.ts";
import { changeTrait, lengthOf, stretchTraits, sumMeasured, together, turnTraits } from "../trait-kinds.ts";

/** Fewer are a pair, or a hole by itself. */
const FEWEST_IN_RING = 3;
/** A share of how far out they are: by hand that is hardly ever the same. */
const SAME_RING = 0.04;

/** The centre of a circle that lies free in a disc, or begins a ring of them. */
export interface HoleInDisc extends DrawnPoint {
  /** The smallest disc around another middle, which may be a helper circle; of a ring its centre. */
  readonly disc: Pick<SolverCircle, "center"> & Partial<SolverCircle>;
}

/** Circles that aren't a part of an outline. */
export function holesInDiscs({ sketch, geometry, lines, points, at }: Drawing, allDiscs: Discs): readonly HoleInDisc[] {
  const lined = new Set(lines.map(({ shape }) => shape));
  const discs = [...allDiscs.values()].toSorted((one, other) => at(one.radius) - at(other.radius));
  const circles = sketch.entities.flatMap((entity) =>
    entity.kind === "circle" && entity.construction !== true ? (geometry.circle(entity.id) ?? []) : [],
  );
  const rings = (sketch.patterns ?? []).flatMap((pattern) => {
    const center = pattern.kind === "circular" ? geometry.point(pattern.center) : undefined;
    return center ? [{ center, first: pattern.sources.map((id) => geometry.circle(id)?.center) }] : [];
  });
  return points.flatMap((hole) => {
    const own = circles.filter(({ center }) => center === hole.point).map(({ radius }) => at(radius));
    if (own.length === 0 || lined.has(hole.shape)) return [];
    const reach = Math.max(...own);
    const isIn = ({ center, radius }: SolverCircle): boolean => {
      const apart = dist2(geometry.position(center), geometry.position(hole.point));
      // What sits on the rim of a larger disc, as the scallops of a knob, goes along with that, too.
      return apart > EXACT && apart < at(radius) + (at(radius) > reach ? reach : 0);
    };
    const disc = discs.find(isIn) ?? rings.find(({ first }) => first.includes(hole.point));
    return disc ? [{ ...hole, disc }] : [];
  });
}

/** Holes on a circle about the middle of their disc go out together: one of them may have been given its distance. */
export function ringTraits({ geometry }: Drawing, holes: readonly HoleInDisc[]): readonly Trait[] {
  const reachOf = ({ point, disc }: HoleInDisc): number =>
    dist2(geometry.position(point), geometry.position(disc.center));
  const areInRing = (one: HoleInDisc, other: HoleInDisc): boolean =>
    one.disc === other.disc && Math.abs(reachOf(one) - reachOf(other)) < SAME_RING * reachOf(one);
  return groupAlike(holes, areInRing).flatMap((ring) =>
    ring.length < FEWEST_IN_RING
      ? []
      : ring.map((hole, i) => {
          const former = ring.at(i - 1) ?? hole;
          const growth = together(
            [lengthOf(spokeOf(former)), 1 / reachOf(former)],
            [lengthOf(spokeOf(hole)), -1 / reachOf(hole)],
          );
          return changeTrait("alike", PLACES.ring, growth);
        }),
  );
}

const spokeOf = ({ point, disc }: HoleInDisc): SolverLine => ({ a: disc.center, b: point });

/** In which direction the hole lies from the middle of its disc, and how far out, as a share of that. */
export function holeInDiscTraits({ at, geometry }: Drawing, hole: HoleInDisc): readonly Trait[] {
  const { center, radius } = hole.disc;
  const spoke = spokeOf(hole);
  if (radius === undefined)
    return [...turnTraits(TURNS.ringOfHoles, spoke, at), ...stretchTraits("gap", LENGTHS.ringOfHoles, spoke, at)];
  const drawn = at(radius);
  const share = dist2(geometry.position(center), geometry.position(hole.point)) / drawn;
  const reach = together([lengthOf(spoke), 1 / drawn], [sumMeasured([[radius, 1]]), -share / drawn]);
  return [changeTrait("gap", PLACES.holeInDisc, reach), ...turnTraits(TURNS.holeInDisc, spoke, at)];
}
