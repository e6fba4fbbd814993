import { dist2 } from "#foundation/basics/math/vec2.ts";

import type { Drawing, DrawnPoint } from "../../drawing/drawing.ts";
import { EXACT } from "../../drawing/outline.ts";
import type { Trait } from "../../least-change/trait.ts";
import { LENGTHS, PLACES, TURNS } from "../../least-change/weights.ts";
import type { SolverCircle } from "../../problem/unknowns.ts";
import { isDisc } from "../arcs/arc-bend.ts";
import { stretchTraits, turnTraits } from "../trait-kinds.ts";

/** The centre of a circle that lies free in a disc, or begins a ring of them. */
export interface HoleInDisc extends DrawnPoint {
  /** The smallest disc around another middle, which may be a helper circle; of a ring its centre. */
  readonly disc: Pick<SolverCircle, "center"> & Partial<SolverCircle>;
}

/** Circles that aren't a part of an outline. */
export function holesInDiscs({ sketch, geometry, lines, points, at }: Drawing): readonly HoleInDisc[] {
  const lined = new Set(lines.map(({ shape }) => shape));
  const discs = sketch.entities
    .flatMap((entity) => (isDisc(geometry, entity) ? (geometry.circle(entity.id) ?? []) : []))
    .toSorted((one, other) => at(one.radius) - at(other.radius));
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

/** In which direction the hole lies from the middle of its disc, and how far out, as a share of that. */
export function holeInDiscTraits({ at }: Drawing, { point, disc: { center, radius } }: HoleInDisc): readonly Trait[] {
  const spoke = { a: center, b: point };
  if (radius === undefined)
    return [...turnTraits(TURNS.ringOfHoles, spoke, at), ...stretchTraits("gap", LENGTHS.ringOfHoles, spoke, at)];
  const drawn = at(radius);
  const share = Math.hypot(at(point.x) - at(center.x), at(point.y) - at(center.y)) / drawn;
  const measure: Trait["measure"] = (valueOf, slopes) => {
    const [x, y] = [valueOf(point.x) - valueOf(center.x), valueOf(point.y) - valueOf(center.y)];
    const apart = Math.hypot(x, y) || EXACT;
    slopes[0] = -share / drawn;
    slopes[1] = -x / apart / drawn;
    slopes[2] = -y / apart / drawn;
    slopes[3] = x / apart / drawn;
    slopes[4] = y / apart / drawn;
    return (apart - share * valueOf(radius)) / drawn;
  };
  const unknowns = [radius, center.x, center.y, point.x, point.y];
  return [
    { kind: "other", about: "gap", weight: PLACES.holeInDisc, unknowns, measure },
    ...turnTraits(TURNS.holeInDisc, spoke, at),
  ];
}
