import { vecAcross, vecDot, vecLength, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { circleThroughPoints } from "#foundation/geometry/circle-through-points.ts";
import type { Oc, TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";
import { straightEdge } from "#kernel/library/shapes.ts";
import { turnOf } from "#kernel/operations/solids/prisms-and-turns.ts";

import { placesOfSurface } from "../duct/duct.ts";

const SAME_SIZE = 1e-6;
const FULL_TURN = 2 * Math.PI - 1e-9;

/**
 * The wall of a rounding that runs round an axis. The library's own has free-form sides, which take it seconds to cut.
 * Null where the face doesn't end square to its edge, where the wall would reach beyond the axis, and all the way round
 * unless its sides are hidden: stored models have these in halves.
 */
export function torusWall(
  oc: Oc,
  face: TopoDS_Face,
  area: number,
  thickness: number,
  hidesSides: boolean,
): TopoDS_Shape | null {
  const surface = new oc.BRepAdaptor_Surface(face, true);
  const angle = surface.LastUParameter() - surface.FirstUParameter();
  const bend = surface.LastVParameter() - surface.FirstVParameter();
  const at = placesOfSurface(oc, face, surface);
  const across = [at(0, 0), at(0, 0.5), at(0, 1)] as const;
  const [start, middle, end] = across;
  const tube = circleThroughPoints(start.point, middle.point, end.point);
  const turn = circleThroughPoints(start.point, at(0.25, 0).point, at(0.5, 0).point);
  if (!tube || !turn || bend > Math.PI || (angle > FULL_TURN && !hidesSides)) return null;
  const fromAxis = (place: Vec3): Vec3 => vecAcross(vecSub(place, turn.center), turn.axis);
  const outwards = fromAxis(tube.center);
  const radius = vecLength(outwards);
  const meanRadius = radius + (vecLength(fromAxis(middle.point)) - radius) * (Math.sin(bend / 2) / (bend / 2));
  const isWhole = Math.abs(angle * meanRadius * bend * tube.radius - area) < SAME_SIZE * area;
  const inner = across.map(({ point, normal }) => vecSub(point, vecScale(normal, thickness)));
  const [foot] = inner;
  if (!isWhole || !foot || inner.some((place) => vecDot(fromAxis(place), outwards) <= 0)) return null;
  const section = turnOf(oc, straightEdge(oc, start.point, foot), tube.center, tube.axis, bend);
  return turnOf(oc, section, turn.center, turn.axis, angle < FULL_TURN ? angle : undefined);
}
