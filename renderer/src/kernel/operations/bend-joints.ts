/*
 * Works out where the edge between two neighbouring blends belongs when the straight edges they
 * follow meet at a slight bend. For each pair of neighbours in a chain it looks up the blend faces
 * in the operation's history, finds the edge they share, and derives that edge's exact ends and
 * curve from the faces' borders and surfaces. Nothing here changes a shape. A pair that fails a
 * check is left out without an error, so callers get joints only where the geometry is
 * unambiguous.
 */
import type { gp_Elips } from "replicad-opencascadejs";

import {
  closestLineParameter,
  footOnLine,
  vecAcross,
  vecAdd,
  vecCross,
  vecDistance,
  vecDot,
  vecLength,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import type { AxisLine } from "#foundation/model/references/axis-refs.ts";
import { curveEnds, isStraightEdge, toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import type { Oc, TopoDS_Edge, TopoDS_Face, TopoDS_Vertex } from "#kernel/library/oc.ts";
import { edgesOf, edgeVertices } from "#kernel/library/shapes.ts";
import type { OperationHistory } from "#kernel/topology/operation-history.ts";
import type { TangentChains } from "#kernel/topology/tangent-chains.ts";

/** In millimetres. */
const SAME_POINT = 1e-6;
/** Straight edges that turn by less pass smoothly into one another: the sine of the angle. */
export const SMOOTH_TURN = 0.002;

/** The edge between the blends of two straight edges that bend a little. */
export interface BendJoint {
  readonly edge: TopoDS_Edge;
  /**
   * The point is where the straight borders of both blends cross, which need not be where the
   * vertex lies now.
   */
  readonly ends: readonly (readonly [end: TopoDS_Vertex, belongsAt: Vec3])[];
  /** In which two roundings meet; bevels do so in a straight line. */
  readonly ellipse: gp_Elips | null;
}

/** Those along the chains, but for bends at which the blends are not each other's mirror image. */
export function bendJoints(oc: Oc, history: OperationHistory, chains: TangentChains["chains"]): readonly BendJoint[] {
  return chains.flatMap((chain) => {
    const lines = chain.map((edge) => lineOf(oc, edge));
    return chain.flatMap((edge, index) => {
      // Only of three straight edges can the last one lead back to the first.
      const former = index > 0 || chain.length > 2 ? chain.at(index - 1) : undefined;
      // For the first edge `at(-1)` answers the last line, in step with `former`, so a closed
      // chain is also checked where it begins.
      const [line, before] = [lines[index], lines.at(index - 1)];
      // Both directions have length 1, so the length of their cross product is the sine of the
      // bend: 1° gives about 0.0175 and counts, 0.1° gives about 0.0017 and is passed over.
      if (!former || !line || !before || vecLength(vecCross(line.dir, before.dir)) < SMOOTH_TURN) return [];
      const [first, second] = [blendAlong(oc, history, former), blendAlong(oc, history, edge)];
      return (first && second && jointBetween(oc, first, second)) ?? [];
    });
  });
}

/**
 * Answers null unless the edge generated exactly one face, since with several it would be unclear
 * which one meets the neighbour.
 */
function blendAlong(oc: Oc, history: OperationHistory, edge: TopoDS_Edge): TopoDS_Face | null {
  const [face, second] = history.generated(edge).filter((shape) => shape.ShapeType() === "TopAbs_FACE");
  return face && !second ? oc.TopoDS.Face(face) : null;
}

function jointBetween(oc: Oc, first: TopoDS_Face, second: TopoDS_Face): BendJoint | null {
  // `IsSame` ignores orientation, which matters because neighbouring faces run through their
  // common edge in opposite directions.
  const edge = edgesOf(oc, first).find((one) => edgesOf(oc, second).some((other) => other.IsSame(one)));
  if (!edge) return null;
  const ends = edgeVertices(oc, edge).flatMap((end) => {
    const place = crossingOf(borderTo(oc, first, edge, end), borderTo(oc, second, edge, end));
    return place ? [[end, place] as const] : [];
  });
  const [start, end] = ends;
  // An end whose borders are curved or miss each other was dropped above, and a joint needs both.
  if (!start || !end) return null;
  const surfaces = [first, second].map((face) => new oc.BRepAdaptor_Surface(face, false));
  if (surfaces.every((surface) => surface.GetType() === "GeomAbs_Plane")) return { edge, ends, ellipse: null };
  if (!surfaces.every((surface) => surface.GetType() === "GeomAbs_Cylinder")) return null;

  const [round, other] = surfaces.map((surface) => {
    const cylinder = surface.Cylinder();
    const axis = cylinder.Axis();
    return { radius: cylinder.Radius(), axis: { point: toVec3(axis.Location()), dir: toVec3(axis.Direction()) } };
  });
  const centre = round && other ? crossingOf(round.axis, other.axis) : null;
  // Two cylinders cut each other in plane ellipses only if their axes cross and their radii are
  // equal.
  if (!round || !other || !centre || Math.abs(round.radius - other.radius) > SAME_POINT) return null;
  const normal = vecNormalize(vecCross(vecSub(start[1], centre), vecSub(end[1], centre)));
  const long = vecNormalize(vecAcross(round.axis.dir, normal));
  const axes = new oc.gp_Ax2(new oc.gp_Pnt(...centre), new oc.gp_Dir(...normal), new oc.gp_Dir(...long));
  // The cut is as narrow as the cylinder and longer the more its plane leans: with radius 4 and a
  // cosine of 0.8 between axis and normal, the half axes are 5 and 4.
  const ellipse = new oc.gp_Elips(axes, round.radius / Math.abs(vecDot(round.axis.dir, normal)), round.radius);
  return { edge, ends, ellipse };
}

/** The straight border of the face that ends where the joint does. */
function borderTo(oc: Oc, face: TopoDS_Face, joint: TopoDS_Edge, end: TopoDS_Vertex): AxisLine | null {
  const border = edgesOf(oc, face).find(
    (edge) => !edge.IsSame(joint) && edgeVertices(oc, edge).some((vertex) => vertex.IsSame(end)),
  );
  return border ? lineOf(oc, border) : null;
}

function lineOf(oc: Oc, edge: TopoDS_Edge): AxisLine | null {
  if (!isStraightEdge(oc, edge)) return null;
  const [point, end] = curveEnds(oc, edge);
  return { point, dir: vecNormalize(vecSub(end, point)) };
}

/**
 * Takes the point of one line nearest to the other and accepts it only if the other passes within
 * `SAME_POINT`, so skew lines give null.
 */
function crossingOf(one: AxisLine | null, other: AxisLine | null): Vec3 | null {
  if (!one || !other) return null;
  const place = vecAdd(one.point, vecScale(one.dir, closestLineParameter(one.point, one.dir, other.point, other.dir)));
  return vecDistance(place, footOnLine(place, other.point, other.dir)) < SAME_POINT ? place : null;
}
