import { roundTo } from "#foundation/basics/math/round-to.ts";
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { circleCentre } from "#foundation/model/evaluation/circle-centre.ts";
import { edgeEnds } from "#foundation/model/evaluation/edge-points.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";

import type { PointRef } from "./measure-ref.ts";
import { straightEnds } from "./one-item.ts";

/** A vertex is more often meant than the middle of a short edge. */
const MIDPOINT_PENALTY_PX = 1.5;
const SAME_PIXEL = 0.5;

const known = new WeakMap<ResultBody, readonly PointRef[]>();

/** The ends, middles and centres of a body's edges. */
export function edgeSnapPoints(body: ResultBody): readonly PointRef[] {
  const kept = known.get(body);
  if (kept) return kept;
  const byPlace = new Map<string, PointRef>();
  const offer = (label: string, point: Vec3): void => {
    const key = `${label}|${point.map((part) => roundTo(Math.fround(part), 5)).join()}`;
    if (!byPlace.has(key)) byPlace.set(key, { kind: "point", point, label });
  };
  // Straight edges first: their ends are exact, those of a polyline are not.
  for (const edge of body.edges) {
    const ends = straightEnds(edge);
    for (const end of ends ?? []) offer("Vertex", end);
    if (ends) offer("Midpoint", edge.midpoint);
  }
  for (const edge of body.edges) {
    if (edge.curve === "line" || edge.segments.length === 0) continue;
    for (const end of edgeEnds(edge.segments)) offer("Vertex", end);
    const centre = circleCentre(edge);
    if (centre) offer("Centre", centre);
  }
  const points = [...byPlace.values()];
  known.set(body, points);
  return points;
}

/** Where a point is on the screen, and how far from the eye; null where it isn't seen. */
type See = (point: PointRef) => { readonly place: Vec2; readonly depth: number } | null;

/** The nearest to the cursor; of several that share its pixel, the one in front. */
export function pickSnapPoint(points: readonly PointRef[], see: See, [x, y]: Vec2, radius: number): PointRef | null {
  const near = points.flatMap((point) => {
    const seen = see(point);
    if (!seen) return [];
    const penalty = point.label === "Midpoint" ? MIDPOINT_PENALTY_PX : 0;
    const score = Math.hypot(seen.place[0] - x, seen.place[1] - y) + penalty;
    return score < radius ? [{ point, score, depth: seen.depth }] : [];
  });
  const best = near.reduce((least, { score }) => Math.min(least, score), Infinity);
  const [front] = near.filter(({ score }) => score <= best + SAME_PIXEL).toSorted((a, b) => a.depth - b.depth);
  return front?.point ?? null;
}
