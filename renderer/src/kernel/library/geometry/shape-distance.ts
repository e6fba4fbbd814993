import type { BRepExtrema_DistShapeShape } from "replicad-opencascadejs";

import { vecAdd, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { boxDistance } from "#foundation/geometry/box3.ts";

import { pinShape } from "../arena.ts";
import type { Oc, TopoDS_Shape } from "../oc.ts";

import { roughBoxOf } from "./boxes.ts";

/** One for all measurements, since the library never frees all that such an object holds. */
const queries = new WeakMap<Oc, BRepExtrema_DistShapeShape>();

function queryOf(oc: Oc): BRepExtrema_DistShapeShape {
  const known = queries.get(oc);
  if (known) return known;
  const query = new oc.BRepExtrema_DistShapeShape();
  pinShape(query);
  queries.set(oc, query);
  return query;
}

/** Where two shapes are nearest to each other; null when the library finds no place. Good until the next call. */
export function nearestPlaces(oc: Oc, first: TopoDS_Shape, second: TopoDS_Shape): BRepExtrema_DistShapeShape | null {
  const query = queryOf(oc);
  query.LoadS1(first);
  query.LoadS2(second);
  return query.Perform(new oc.Message_ProgressRange()) && query.IsDone() ? query : null;
}

/** Null for shapes that are further apart, as their boxes mostly tell a hundred times as quickly. */
export function placesWithin(
  oc: Oc,
  first: TopoDS_Shape,
  second: TopoDS_Shape,
  distance: number,
): BRepExtrema_DistShapeShape | null {
  if (boxDistance(roughBoxOf(oc, first), roughBoxOf(oc, second)) > distance) return null;
  const places = nearestPlaces(oc, first, second);
  return places && places.Value() <= distance ? places : null;
}

export const vertexAt = (oc: Oc, point: Vec3): TopoDS_Shape =>
  new oc.BRepBuilderAPI_MakeVertex(new oc.gp_Pnt(...point)).Vertex();

/** Infinity where the library finds no distance. */
export const pointToShapeDistance = (oc: Oc, point: Vec3, shape: TopoDS_Shape): number =>
  nearestPlaces(oc, vertexAt(oc, point), shape)?.Value() ?? Infinity;

/** Off the axis of whatever is round, from where no place is the nearest, and off its seam, which counts as a border. */
const ASIDE: Vec3 = [0.007, 0.01, 0.013];

/** Whether the point of the face or edge that is nearest lies inside of it, and not on its border. */
export const liesBeside = (oc: Oc, point: Vec3, shape: TopoDS_Shape): boolean =>
  [point, vecAdd(point, ASIDE)].some(
    (from) => nearestPlaces(oc, vertexAt(oc, from), shape)?.SupportOnShape2(1).ShapeType() === shape.ShapeType(),
  );
