import { vecAdd, vecDot, vecScale, vecSub } from "#foundation/basics/math/vec3.ts";
import { isStraightEdge } from "#kernel/library/geometry/edge-geometry.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { Oc } from "#kernel/library/oc.ts";
import { straightEdge } from "#kernel/library/shapes.ts";
import type { ResolvedProfile } from "#kernel/sketches/resolve-profiles.ts";

import { edgePath, type EdgePath } from "../path/edge-path.ts";
import { forwardEdge } from "../path/forward-edge.ts";
import type { SampledPath } from "../path/path-samples.ts";

/** In millimetres. What a smaller one changes in a bend can't be measured. */
const LEAST_GAP = 0.01;

/** How far before the path its profile lies, along the way that the path sets out; 0 where it doesn't. */
export function gapBefore(curve: SampledPath, { center, normal }: ResolvedProfile): number {
  const steepness = vecDot(curve.tangentAt(0), normal);
  const gap = vecDot(vecSub(curve.start, center), normal) / steepness;
  return Math.abs(steepness) < 1e-3 || gap < LEAST_GAP ? 0 : gap;
}

/**
 * The path moved back along itself, so that it starts at a profile that lies that far before it. Held at a distance, the
 * profile would stand askew in bends, where the library builds the sides of one that doesn't.
 */
export function slidBack(oc: Oc, { edges, curve }: EdgePath, gap: number): EdgePath {
  const last = edges.length - 1;
  const [startsStraight, isLine] = [0, last].map((index) => edges[index] && isStraightEdge(oc, edges[index]));
  const lengthOf = (index: number): number => curve.distanceAt(index + 1) - curve.distanceAt(index);
  if (gap > 0.999 * lengthOf(last) && !(isLine && last === 0)) {
    throw new FeatureError(
      "Sweep failed: the profile lies too far before the path; move it nearer, or choose the profile position Closest endpoint",
    );
  }
  const moved = edges.map((edge, index) => {
    const from = index === 0 && startsStraight ? -gap / lengthOf(0) : 0;
    const to = index < last ? 1 : isLine ? 1 - gap / lengthOf(last) : curve.paramAt(curve.length - gap) - last;
    return forwardEdge(oc, edge, from, to);
  });
  const lead = startsStraight
    ? []
    : [straightEdge(oc, vecAdd(curve.start, vecScale(curve.tangentAt(0), -gap)), curve.start)];
  return edgePath(oc, [...lead, ...moved]);
}
