import { dist2, dot2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";
import { mixPoints } from "#foundation/geometry/curves/bezier.ts";
import type { LineCurve } from "#foundation/geometry/curves/curve.ts";
import { compareText } from "#foundation/model/references/topology-keys.ts";
import { entityEndpoints } from "#foundation/model/sketch/entities.ts";
import { type EntityMap, pointOf, type SketchProjection } from "#foundation/model/sketch/sketch.ts";
import { extendedMeetings } from "#foundation/sketch-edit/extended-meetings.ts";
import { fittedCurveEnds } from "#foundation/sketch-edit/project/fit-edge.ts";
import type { ProjectedCurve } from "#foundation/sketch-edit/project/projected-geometry.ts";

import { follower, isInPlace, type Follower } from "./follower.ts";
import { areJoined, endsAt, loopsOf, runsOf, sideOf } from "./outline-loops.ts";
import { resizing } from "./resizing.ts";

export type KeptCurves = ReadonlyMap<ProjectedCurve, Follower>;

/** Each curve whose edge an entity was drawn from. */
export function keptCurves(
  entities: EntityMap,
  projection: SketchProjection,
  curves: readonly ProjectedCurve[],
): KeptCurves {
  const { entities: ids, edges = {} } = projection;
  const resized = resizing(entities, projection, curves);
  const ordered = curves.toSorted(byEdge);
  const pairs = ids
    .flatMap((id) =>
      ordered.flatMap((key): readonly Pair[] => {
        const found = follower(entities, id, key, startAlong(entities, id, key));
        if (!found) return [];
        const isOnSide = sideOf(key.edge) === sideOf(edges[id]);
        return [
          { id, key, found, isOnSide, way: wayOf(found, resized), shared: isOnSide ? sharedLength(found, resized) : 0 },
        ];
      }),
    )
    .toSorted((a, b) => a.way - b.way);
  const isInHeir = heirsOf(loopsOf(entities, ids), runsOf(curves), pairs);

  const kept = new Map<ProjectedCurve, Follower>();
  const left = new Set(ids);
  const keep = (isMeant: (pair: Pair) => boolean): void => {
    for (const pair of pairs) {
      if (!kept.has(pair.key) && left.has(pair.id) && isMeant(pair)) {
        kept.set(pair.key, pair.found);
        left.delete(pair.id);
      }
    }
  };
  keep(({ isOnSide, found }) => isOnSide && isInPlace(found));
  // Pieces of a side are counted anew whenever one comes or goes, so their places tell more than their names.
  keep((pair) => pair.shared > 0 && isInHeir(pair));
  const keys = curves.map(({ edge }) => edge);
  const isCountedAlike = (side: string): boolean => countOn(side, Object.values(edges)) === countOn(side, keys);
  keep((pair) => pair.key.edge === edges[pair.id] && isInHeir(pair) && isCountedAlike(sideOf(pair.key.edge)));
  keep(({ found }) => isInPlace(found));
  return kept;
}

const countOn = (side: string, keys: readonly (string | undefined)[]): number =>
  keys.filter((edge) => sideOf(edge) === side).length;

/** An entity and a curve that it could follow. */
interface Pair {
  readonly id: string;
  readonly key: ProjectedCurve;
  readonly found: Follower;
  readonly isOnSide: boolean;
  /** How far its ends would go. */
  readonly way: number;
  /** How much of the side both lie on. */
  readonly shared: number;
}

/**
 * Where a side runs through several outlines, as when a post cuts off the corner of a case, tells which of them has most
 * of the entity's own loop.
 */
function heirsOf(
  loops: readonly (readonly string[])[],
  runs: readonly (readonly ProjectedCurve[])[],
  pairs: readonly Pair[],
): (pair: Pair) => boolean {
  const loopOf = new Map(loops.flatMap((loop) => loop.map((id) => [id, loop])));
  const runOf = new Map(runs.flatMap((run) => run.map((key) => [key, run])));
  const lengths = new Map(loops.map((loop) => [loop, new Map<readonly ProjectedCurve[], number>()]));
  for (const { id, key, shared } of pairs) {
    const [ofLoop, run] = [lengths.get(loopOf.get(id) ?? []), runOf.get(key) ?? []];
    if (shared > 0) ofLoop?.set(run, (ofLoop.get(run) ?? 0) + shared);
  }
  const curvesAlong = groupBy(runOf.keys(), ({ edge }) => sideOf(edge));
  return ({ id, key }) => {
    const ofLoop = lengths.get(loopOf.get(id) ?? []);
    const lengthIn = (curve: ProjectedCurve): number => ofLoop?.get(runOf.get(curve) ?? []) ?? 0;
    return (curvesAlong.get(sideOf(key.edge)) ?? []).every((rival) => lengthIn(rival) <= lengthIn(key));
  };
}

/**
 * A side whose neighbour the user has taken out still runs to where the two would meet when the corner between them is
 * rounded: what was drawn in place of the neighbour begins there.
 */
export function upToCorners(
  entities: EntityMap,
  { entities: ids, edges = {} }: SketchProjection,
  curves: readonly ProjectedCurve[],
  kept: KeptCurves,
): KeptCurves {
  const drawn = new Set(Object.values(edges).map(sideOf));
  const added = curves.filter((curve) => !drawn.has(sideOf(curve.edge)));
  const takenOut = curves.filter((curve) => !kept.has(curve) && !added.includes(curve));
  const cornerAfter = (line: LineCurve, end: Vec2): Vec2 => {
    const rounding = added.find((curve) => endsAt(curve, end));
    const neighbour = rounding && takenOut.find((curve) => areJoined(rounding, curve));
    return (neighbour?.kind === "line" && extendedMeetings(line, neighbour)[0]) || end;
  };
  return new Map(
    [...kept].map(([key, found]) => {
      const { entity, curve } = found;
      if (entity.kind !== "line" || curve.kind !== "line") return [key, found];
      const isAlone = (point: string): boolean =>
        ids.every((id) => id === entity.id || !entityEndpoints(entities.get(id))?.includes(point));
      const a = isAlone(entity.a) ? cornerAfter(curve, curve.a) : curve.a;
      const b = isAlone(entity.b) ? cornerAfter(curve, curve.b) : curve.b;
      return [key, follower(entities, entity.id, { ...curve, a, b }, a) ?? found];
    }),
  );
}

export const byEdge = (a: ProjectedCurve, b: ProjectedCurve): number => compareText(a.edge ?? "", b.edge ?? "");

/** How far the ends have to go. */
const wayOf = ({ points }: Follower, resized: (point: Vec2) => Vec2): number =>
  points.reduce((way, { from, to }) => way + (from ? dist2(resized(from), to) : 0), 0);

/** Of a piece and another of the same side, as their ends tell it. */
function sharedLength({ entity, points, curve }: Follower, resized: (point: Vec2) => Vec2): number {
  const ends: readonly string[] = entityEndpoints(entity) ?? [];
  const [start, end] = points.flatMap(({ id, from }) => (from && ends.includes(id) ? [resized(from)] : []));
  const [first, last] = fittedCurveEnds(curve);
  if (!start || !end || !first || !last) return 1;
  const [former, present] = [dist2(start, end), dist2(first, last)];
  const between = dist2(mixPoints(start, end, 0.5), mixPoints(first, last, 0.5));
  return Math.min((former + present) / 2 - between, former, present);
}

/** The end of the curve at which the entity starts when it keeps its direction. */
function startAlong(entities: EntityMap, id: string, curve: ProjectedCurve): Vec2 | undefined {
  const [start, end] = (entityEndpoints(entities.get(id)) ?? []).map((point) => pointOf(entities, point));
  const [first, last] = fittedCurveEnds(curve);
  return start && end && first && last && dot2(sub2(end, start), sub2(last, first)) < 0 ? last : first;
}
