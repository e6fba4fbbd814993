import {
  vecAdd,
  vecDistance,
  vecDot,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";

import { circleOfEdge } from "../../../library/circle-of-edge.ts";
import { curveEnds } from "../../../library/edge-geometry.ts";
import { faceNormalAt } from "../../../library/face-normals.ts";
import type { TopoDS_Shape } from "../../../library/oc.ts";
import type { KernelContext } from "../../../model/kernel-context.ts";
import { polygonFace, prismOf, rodOf, turnOf } from "../../solids/prisms-and-turns.ts";

import { reachBeyond } from "./inner-edges.ts";

/** In millimetres. */
const SAME_PLACE = 1e-6;

/**
 * What closes the gap behind an inner edge: the walls of both its faces run on until they meet, or round it where that
 * is too far. Null behind curves other than circles.
 */
export function cornerWall(
  { oc, topologyOf }: KernelContext,
  solid: TopoDS_Shape,
  index: number,
  angle: number,
  thickness: number,
): TopoDS_Shape | null {
  const { edges, edgeFaces, edgeGeoms, faces } = topologyOf(solid);
  const [edge, geometry] = [edges[index], edgeGeoms[index]];
  if (!edge || !geometry) return null;
  const [start, end] = curveEnds(oc, edge);
  const normals = (edgeFaces[index] ?? []).flatMap((face) => {
    const raw = faces[face];
    const normal = raw && faceNormalAt(oc, raw, start);
    return normal ? [normal] : [];
  });
  const [first, second] = normals;
  const meets = first && second && reachBeyond(angle, thickness) !== null;
  const section = meets ? kite(start, first, second, thickness) : null;
  if (geometry.curve === "line") {
    const along = vecSub(end, start);
    if (!section) return rodOf(oc, start, vecNormalize(along), thickness, geometry.length);
    return prismOf(oc, polygonFace(oc, section), along);
  }
  const circle = circleOfEdge(oc, edge);
  if (!circle || !section) return null;
  const { centre, axis, radius } = circle;
  const outwards = vecNormalize(vecSub(start, centre));
  // It would cross the axis of a circle smaller than the wall is thick.
  const kept = section.map((corner) => {
    const distance = vecDot(vecSub(corner, centre), outwards);
    return distance < 0 ? vecSub(corner, vecScale(outwards, distance)) : corner;
  });
  const turn = vecDistance(start, end) < SAME_PLACE ? undefined : geometry.length / radius;
  return turnOf(oc, polygonFace(oc, kept), centre, axis, turn);
}

/** Between the place on the edge, the inner sides of both walls, and where these meet. */
function kite(place: Vec3, first: Vec3, second: Vec3, thickness: number): readonly Vec3[] {
  const behind = (normal: Vec3) => vecAdd(place, vecScale(normal, -thickness));
  const meeting = vecScale(vecAdd(first, second), -thickness / (1 + vecDot(first, second)));
  return [place, behind(first), vecAdd(place, meeting), behind(second)];
}
