import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { pointOf, type EntityMap, type SketchEntity } from "#foundation/model/sketch/sketch.ts";
import { fittedCurvePoints, projectedCurvePointIds } from "#foundation/sketch-edit/project/fit-edge.ts";
import type { ProjectedCurve } from "#foundation/sketch-edit/project/projected-geometry.ts";

/** Smaller steps are noise. */
export const MOVED = 1e-9;
/** The window draws edges less exactly than they are, and projects what it draws. */
export const IN_PLACE = 0.01;

export interface Follower {
  readonly entity: SketchEntity;
  readonly curve: ProjectedCurve;
  /** The points that the entity is built on, and where each belongs. */
  readonly points: readonly { readonly id: string; readonly from: Vec2 | undefined; readonly to: Vec2 }[];
}

export const isInPlace = ({ entity, curve, points }: Follower): boolean =>
  points.every(({ from, to }) => from && dist2(from, to) <= IN_PLACE) &&
  (entity.kind !== "circle" || curve.kind !== "circle" || Math.abs(entity.radius - curve.r) <= IN_PLACE);

/** Nothing when the entity can't take the shape of the curve. It starts where that comes nearest to `start`. */
export function follower(
  entities: EntityMap,
  id: string,
  fitted: ProjectedCurve | undefined,
  start?: Vec2,
): Follower | undefined {
  const entity = entities.get(id);
  if (!entity || entity.kind !== fitted?.kind || (entity.kind === "spline" && entity.mode !== "fit")) return undefined;
  const ids = projectedCurvePointIds(entity);
  const curve = startingNear(fitted, start ?? pointOf(entities, ids[0] ?? "") ?? [0, 0]);
  const positions = fittedCurvePoints(curve);
  if (positions.length !== ids.length) return undefined;
  return {
    entity,
    curve,
    points: positions.map((to, i) => ({ id: ids[i] ?? "", from: pointOf(entities, ids[i] ?? ""), to })),
  };
}

/** An edge may come back turned round, while the sketch's line keeps its direction. */
function startingNear(curve: ProjectedCurve, start: Vec2): ProjectedCurve {
  if (curve.kind === "line") {
    return isNearer(start, curve.b, curve.a) ? { ...curve, a: curve.b, b: curve.a } : curve;
  }
  if (curve.kind !== "spline") return curve;
  const [first, last] = [curve.points[0], curve.points.at(-1)];
  return first && last && isNearer(start, last, first) ? { ...curve, points: curve.points.toReversed() } : curve;
}

const isNearer = (point: Vec2, a: Vec2, b: Vec2): boolean => dist2(point, a) < dist2(point, b) - MOVED;
