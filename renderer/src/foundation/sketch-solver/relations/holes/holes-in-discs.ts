import { dist2 } from "#foundation/basics/math/vec2.ts";
import { groupAlike } from "#foundation/basics/values/group-alike.ts";

import type { Drawing, DrawnPoint } from "../../drawing/drawing.ts";
import { EXACT } from "../../drawing/outline.ts";
import type { Trait } from "../../least-change/trait.ts";
import { LENGTHS, PLACES, TURNS } from "../../least-change/weights.ts";
import type { ValueOf } from "../../problem/equations.ts";
import type { SolverCircle, SolverLine } from "../../problem/unknowns.ts";
import type { Discs } from "../arcs/discs.ts";
import { stretchTraits, turnTraits } from "../trait-kinds.ts";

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
    ring.length < FEWEST_IN_RING ? [] : ring.map((hole, i) => goTogether(ring[i - 1] ?? ring.at(-1) ?? hole, hole)),
  );

  function goTogether(one: HoleInDisc, other: HoleInDisc): Trait {
    const [a, b, c] = [one.disc.center, one.point, other.point];
    const [first, second] = [reachOf(one), reachOf(other)];
    const measure: Trait["measure"] = (valueOf, slopes) => {
      slopes.fill(0, 0, 2);
      return addReach({ a, b }, 1 / first, valueOf, slopes, 2) + addReach({ a, b: c }, -1 / second, valueOf, slopes, 4);
    };
    return { kind: "other", about: "alike", weight: PLACES.ring, unknowns: [a.x, a.y, b.x, b.y, c.x, c.y], measure };
  }
}

/** So many times the length of a spoke. Its slopes along the centre, which others may share, add to the first two. */
function addReach({ a, b }: SolverLine, times: number, valueOf: ValueOf, slopes: Float64Array, place: number): number {
  const [x, y] = [valueOf(b.x) - valueOf(a.x), valueOf(b.y) - valueOf(a.y)];
  const length = Math.hypot(x, y) || EXACT;
  const [alongX, alongY] = [(times * x) / length, (times * y) / length];
  slopes[0] = (slopes[0] ?? 0) - alongX;
  slopes[1] = (slopes[1] ?? 0) - alongY;
  slopes[place] = alongX;
  slopes[place + 1] = alongY;
  return times * length;
}

/** In which direction the hole lies from the middle of its disc, and how far out, as a share of that. */
export function holeInDiscTraits({ at }: Drawing, { point, disc: { center, radius } }: HoleInDisc): readonly Trait[] {
  const spoke = { a: center, b: point };
  if (radius === undefined)
    return [...turnTraits(TURNS.ringOfHoles, spoke, at), ...stretchTraits("gap", LENGTHS.ringOfHoles, spoke, at)];
  const drawn = at(radius);
  const share = Math.hypot(at(point.x) - at(center.x), at(point.y) - at(center.y)) / drawn;
  const measure: Trait["measure"] = (valueOf, slopes) => {
    slopes.fill(0, 0, 2);
    slopes[4] = -share / drawn;
    return addReach(spoke, 1 / drawn, valueOf, slopes, 2) - (share * valueOf(radius)) / drawn;
  };
  const unknowns = [center.x, center.y, point.x, point.y, radius];
  return [
    { kind: "other", about: "gap", weight: PLACES.holeInDisc, unknowns, measure },
    ...turnTraits(TURNS.holeInDisc, spoke, at),
  ];
}
