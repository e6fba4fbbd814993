/*
 * Narrows matches to the farthest along a direction, then sorts them by one size or coordinate.
 * The cut comes first, so the order plays no part in which matches stay. The input array is left
 * as it was.
 */
import { vecDot } from "#foundation/basics/math/vec3.ts";

import { parseDirection } from "./directions.ts";
import { cylinderFaceAxis } from "./face-axis.ts";
import type { Match } from "./match.ts";
import type { SelectQuery } from "./query-spec.ts";

type Extreme = NonNullable<SelectQuery["extreme"]>;
type Order = NonNullable<SelectQuery["orderBy"]>;

/** Keeps the farthest matches, when these are asked for, and sorts what is left. */
export function applyExtremeAndOrder(
  matches: readonly Match[],
  { extreme, orderBy, descending }: SelectQuery,
): readonly Match[] {
  const kept = extreme ? farthest(matches, extreme) : matches;
  if (!orderBy) return kept;
  // Sizes fall and coordinates rise unless `descending` says otherwise. With sign -1, areas 5 and
  // 9 compare as -1 * (5 - 9) = 4, which puts 9 first.
  const sign = (descending ?? !Object.hasOwn(COORDINATES, orderBy)) ? -1 : 1;
  return kept
    .map((match) => ({ match, size: sizeOf(match, orderBy) }))
    .toSorted((a, b) => sign * (a.size - b.size))
    .map(({ match }) => match);
}

function farthest(matches: readonly Match[], { direction, tolerance = 0.01 }: Extreme): readonly Match[] {
  // The `signed` flag is ignored: "Z" means +Z here. `dir` has unit length, so the tolerance is a
  // length in model units.
  const { dir } = parseDirection(direction, "extreme.direction");
  const distances = matches.map(({ position }) => vecDot(position, dir));
  // Distances 16 and 15 with tolerance 1 give the limit 15 and keep both.
  const limit = distances.reduce((most, distance) => Math.max(most, distance), -Infinity) - tolerance;
  return matches.filter((_match, index) => (distances[index] ?? -Infinity) >= limit);
}

const COORDINATES = { x: 0, y: 1, z: 2 } as const;

/** 0 for what has no such size. */
function sizeOf(match: Match, order: Order): number {
  switch (order) {
    case "x":
    case "y":
    case "z":
      return match.position[COORDINATES[order]];
    case "area":
      return match.kind === "face" ? match.face.area : 0;
    case "length":
      return match.kind === "edge" ? match.edge.length : 0;
    case "radius":
      if (match.kind === "edge") return match.edge.radius ?? 0;
      return match.kind === "face" ? (cylinderFaceAxis(match.body, match.face).radius ?? 0) : 0;
    case "volume":
      if (match.kind === "body") return match.body.volume;
      return match.kind === "component" ? match.volume : 0;
  }
}
