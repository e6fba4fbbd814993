import { vecDistance, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { FULL_TURN } from "#foundation/geometry/curves/curve.ts";
import { coneOfFace } from "#kernel/library/geometry/cone-of-face.ts";
import { toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { Oc, TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";
import type { ResolvedFace } from "#kernel/model/kernel-context.ts";

import { cylinderThroughBody, planeThroughBody, type Reach } from "../through-body.ts";

const TOLERANCE = 1e-7;

/** The surface of a face without its borders, as far as the body reaches. */
export function wholeSurface(oc: Oc, { face, geom }: ResolvedFace, reach: Reach): TopoDS_Shape {
  const { id, normal, centroid, surface } = geom;
  if (normal) return planeThroughBody(oc, { point: centroid, normal }, reach);
  if (id.type === "cylinder") return cylinderThroughBody(oc, id, reach);
  const length = reach.radius + vecDistance(reach.centre, centroid);
  if (surface === "other") return extendFreeFormFace(oc, face, length);

  const round = surface === "sphere" ? ([-Math.PI / 2, Math.PI / 2] as const) : ([0, FULL_TURN] as const);
  const [from, to] = surface === "cone" ? nappeOf(oc, face, length) : round;
  const maker = new oc.BRepBuilderAPI_MakeFace(oc.BRep_Tool.Surface(face), 0, FULL_TURN, from, to, TOLERANCE);
  if (!maker.IsDone()) throw new FeatureError("Split: the face’s surface could not be extended");
  return maker.Face();
}

export const isFreeFormFace = (oc: Oc, shape: TopoDS_Shape): boolean =>
  shape.ShapeType() === "TopAbs_FACE" &&
  new oc.BRepAdaptor_Surface(oc.TopoDS.Face(shape), false).GetType() === "GeomAbs_BSplineSurface";

/** The range of v from the tip of the cone through the face and beyond; v is a length along the cone. */
function nappeOf(oc: Oc, face: TopoDS_Face, length: number): readonly [number, number] {
  const cone = coneOfFace(oc, face);
  if (!cone) throw new FeatureError("Split: this conical face is degenerate");
  const surface = new oc.BRepAdaptor_Surface(face, true);
  const [first, last] = [surface.FirstVParameter(), surface.LastVParameter()];
  const fromTip = (v: number) => vecDistance(toVec3(surface.Value(0, v)), cone.apex);
  return fromTip(first) < fromTip(last)
    ? [last - fromTip(last), last + 2 * length]
    : [first - 2 * length, first + fromTip(first)];
}

/** The point of a face's surface at shares, from 0 to 1, of its two parameter ranges. */
type PointAt = (first: number, second: number) => Vec3;

/** Goes straight on past the open ends: carried on by its own formula, a spline would soon run wild. */
function extendFreeFormFace(oc: Oc, face: TopoDS_Face, length: number): TopoDS_Shape {
  const surface = new oc.BRepAdaptor_Surface(face, true);
  const [u0, u1] = [surface.FirstUParameter(), surface.LastUParameter()];
  const [v0, v1] = [surface.FirstVParameter(), surface.LastVParameter()];
  const at: PointAt = (u, v) => toVec3(surface.Value(u0 + (u1 - u0) * u, v0 + (v1 - v0) * v));
  const isSame = (a: Vec3, b: Vec3) => vecDistance(a, b) <= 1e-6 * Math.max(1, length);
  const [closedInU, closedInV] = [isSame(at(0, 0.5), at(1, 0.5)), isSame(at(0.5, 0), at(0.5, 1))];
  if (closedInU && closedInV) throw new FeatureError("Split: this closed free-form face cannot be used");

  // The library extends splines only, and can close one only in its first direction.
  const spline = isFreeFormFace(oc, face)
    ? face
    : splineThrough(oc, closedInV ? (first, second) => at(second, first) : at, closedInU || closedInV);
  const extended = new oc.TopoDS_Face();
  if (spline) oc.BRepLib.ExtendFace(spline, length, true, true, true, true, extended);
  if (extended.IsNull()) throw new FeatureError("Split: the free-form face could not be extended");
  return extended;
}

const GRID_STEPS = 48;

function splineThrough(oc: Oc, at: PointAt, closed: boolean): TopoDS_Face | null {
  const lastRow = closed ? GRID_STEPS - 1 : GRID_STEPS;
  const points = new oc.NCollection_Array2_gp_Pnt(1, lastRow + 1, 1, GRID_STEPS + 1);
  for (let row = 0; row <= lastRow; row += 1) {
    for (let column = 0; column <= GRID_STEPS; column += 1) {
      points.SetValue(row + 1, column + 1, new oc.gp_Pnt(...at(row / GRID_STEPS, column / GRID_STEPS)));
    }
  }
  const fit = new oc.GeomAPI_PointsToBSplineSurface();
  fit.Interpolate(points, closed);
  return fit.IsDone() ? new oc.BRepBuilderAPI_MakeFace(fit.Surface(), TOLERANCE).Face() : null;
}
