/*
 * Filters the bodies of a prepared search by volume, maker, name and place, a body being placed at
 * the centre of its bounds.
 */
import { boundsCentre } from "#foundation/model/evaluation/visible-bounds.ts";

import { ApiError } from "../errors/api-error.ts";

import { isAtPlace, isCalled, isInRange } from "./match-filters.ts";
import type { Match } from "./match.ts";
import type { Search } from "./prepare-search.ts";

export function matchBodies(search: Search): readonly Match[] {
  const { bodies, types, facing, along, across, adjacentTo, hole, makers } = search;
  // Filters that bodies cannot answer are refused rather than ignored. `hole: false` is refused as
  // well, since the test is against undefined. With no bodies left the answer is empty, not a
  // refusal.
  if (bodies.length > 0 && [types, facing, along, across, adjacentTo, hole].some((filter) => filter !== undefined)) {
    throw new ApiError("invalidParams", "Bodies take only volume, within, near, createdBy and name", {
      hint: "Query faces or edges for types, directions and adjacency.",
    });
  }
  return bodies
    .map((body) => ({ kind: "body", body, position: boundsCentre(body) }) as const)
    .filter(
      ({ body, position }) =>
        isInRange(body.volume, search.volume) &&
        (makers?.has(body.createdBy) ?? true) &&
        isCalled(body.name, search.name) &&
        isAtPlace(position, search),
    );
}
