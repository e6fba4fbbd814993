/*
 * Wraps a chain of edges as a path that can be measured and run through from either end. Each edge
 * becomes a leg whose fractions run from 0 to 1 in the edge's own sense, and SampledPath joins the
 * legs into one curve. The edges must already be in order, since nothing here sorts them.
 */
import { vecDistance, vecLength, vecNormalize, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { endsMeet, reversedEdge } from "#kernel/library/geometry/chain-edges.ts";
import { toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import type { Oc, TopoDS_Edge } from "#kernel/library/oc.ts";

import { SampledPath, type Leg } from "./path-samples.ts";

/** Edges that each start where the one before ends, and the curve along them. */
export interface EdgePath {
  readonly edges: readonly TopoDS_Edge[];
  readonly curve: SampledPath;
  readonly closed: boolean;
}

export function edgePath(oc: Oc, edges: readonly TopoDS_Edge[]): EdgePath {
  const curve = new SampledPath(edges.map((edge) => legOf(oc, edge)));
  return { edges, curve, closed: endsMeet(curve.start, curve.end) };
}

/**
 * Both the sense of each edge and their order are turned round, and the curve is sampled anew so
 * that distances count from the new start.
 */
export const reversedPath = (oc: Oc, { edges }: EdgePath): EdgePath =>
  edgePath(oc, edges.map((edge) => reversedEdge(oc, edge)).toReversed());

/** The path from that end which is nearer to the point. */
export function pathFrom(oc: Oc, path: EdgePath, point: Vec3): EdgePath {
  const { start, end } = path.curve;
  // A closed path is left as it is, and so is one whose ends are equally near.
  return !path.closed && vecDistance(end, point) < vecDistance(start, point) - 1e-9 ? reversedPath(oc, path) : path;
}

function legOf(oc: Oc, edge: TopoDS_Edge): Leg {
  const curve = new oc.BRepAdaptor_Curve(edge);
  const range = [curve.FirstParameter(), curve.LastParameter()];
  // For a reversed edge with parameters 0 to 5, first is 5 and last is 0, so fraction 0.2 is
  // parameter 4.
  const [first = 0, last = 1] = edge.Orientation() === "TopAbs_REVERSED" ? range.toReversed() : range;
  const [point, speed] = [new oc.gp_Pnt(), new oc.gp_Vec()];
  const at = (fraction: number): Vec3 => {
    curve.D0(first + (last - first) * fraction, point);
    return toVec3(point);
  };
  const tangentAt = (fraction: number): Vec3 => {
    curve.D1(first + (last - first) * fraction, point, speed);
    // The factor is negative on a reversed edge, which turns the derivative into the path's sense.
    const along = vecScale(toVec3(speed), last - first);
    if (vecLength(along) > 1e-9) return vecNormalize(along);
    // A spline may start from a standstill.
    return vecNormalize(vecSub(at(Math.min(1, fraction + 1e-4)), at(Math.max(0, fraction - 1e-4))));
  };
  return { at, tangentAt };
}
