import { vecDistance } from "#foundation/basics/math/vec3.ts";

import type { TopologyIndex } from "./topology-index.ts";

const SAME_PLACE = 1e-5;

/** The number of an edge on a changed body that has left it where it was; else −1. */
export function sameEdgeIn(before: TopologyIndex, edge: number, after: TopologyIndex): number {
  const wanted = before.edgeGeoms[edge];
  return after.edgeGeoms.findIndex(
    ({ curve, midpoint, length }) =>
      wanted?.curve === curve &&
      Math.max(vecDistance(midpoint, wanted.midpoint), Math.abs(length - wanted.length)) <=
        SAME_PLACE * Math.max(1, wanted.length),
  );
}
