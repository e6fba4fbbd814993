import { dist2, dot2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { mixPoints } from "#foundation/geometry/curves/bezier.ts";
import type { LineCurve } from "#foundation/geometry/curves/curve.ts";
import { compareText } from "#foundation/model/references/topology-keys.ts";
import { entityEndpoints } from "#foundation/model/sketch/entities.ts";
import { type EntityMap, pointOf, type SketchProjection } from "#foundation/model/sketch/sketch.ts";
import { extendedMeetings } from "#foundation/sketch-edit/extended-meetings.ts";
import { fittedCurveEnds } from "#foundation/sketch-edit/project/fit-edge.ts";
import type { ProjectedCurve } from "#foundation/sketch-edit/project/projected-geometry.ts";

import { follower, isInPlace, type Follower } from "./follower.ts";
import { areJoined, endsAt, sideOf } from "./outline-loops.ts";
import { resizing } from "./resizing.ts";

export type KeptCurves = ReadonlyMap<ProjectedCurve, Follower>;

/** Each curve whose edge an entity was drawn from. */
export function keptCurves(
  entities: EntityMap,
  projection: SketchProjection,
  curves: readonly ProjectedCurve[],
): KeptCurves {
  const { entities: ids, edges = {} } = projection;
  const kept = new Map<ProjectedCurve, Follower>();
  const left = new Set(ids);
  const ordered = curves.toSorted(byEdge);
  const resized = resizing(entities, projection, curves);
  const keep = (isMeant: (found: Follower, edge: string) => boolean): void => {
    const pairs = [...left].flatMap((id) =>
      ordered.flatMap((key) => {
        const found = kept.has(key) ? undefined : follower(entities, id, key, startAlong(entities, id, key));
        return found && isMeant(found, edges[id] ?? "") ? [{ id, key, found, way: wayOf(found, resized) }] : [];
      }),
    );
    for (const { id, key, found } of pairs.toSorted((a, b) => a.way - b.way)) {
      if (!kept.has(key) && left.delete(id)) kept.set(key, found);
    }
  };
  const piecesOf = (side: string): readonly number[] =>
    [Object.values(edges), curves.map(({ edge }) => edge)].map(
      (all) => all.filter((edge) => sideOf(edge) === side).length,
    );
  // Pieces of a side are counted anew whenever one comes or goes, so their places tell more than their names.
  const isOnSide = ({ curve }: Follower, edge: string): boolean => sideOf(curve.edge) === sideOf(edge);
  keep((found, edge) => isOnSide(found, edge) && isInPlace(found));
  keep((found, edge) => isOnSide(found, edge) && overlaps(found, resized));
  keep(({ curve }, edge) => curve.edge === edge && new Set(piecesOf(sideOf(edge))).size === 1);
  keep(isInPlace);
  return kept;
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

/** Whether a piece is still where another piece of the same side was. */
function overlaps({ entity, points, curve }: Follower, resized: (point: Vec2) => Vec2): boolean {
  const ends: readonly string[] = entityEndpoints(entity) ?? [];
  const [start, end] = points.flatMap(({ id, from }) => (from && ends.includes(id) ? [resized(from)] : []));
  const [first, last] = fittedCurveEnds(curve);
  if (!start || !end || !first || !last) return true;
  const between = dist2(mixPoints(start, end, 0.5), mixPoints(first, last, 0.5));
  return 2 * between < dist2(start, end) + dist2(first, last);
}

/** The end of the curve at which the entity starts when it keeps its direction. */
function startAlong(entities: EntityMap, id: string, curve: ProjectedCurve): Vec2 | undefined {
  const [start, end] = (entityEndpoints(entities.get(id)) ?? []).map((point) => pointOf(entities, point));
  const [first, last] = fittedCurveEnds(curve);
  return start && end && first && last && dot2(sub2(end, start), sub2(last, first)) < 0 ? last : first;
}
