import {
  vecAdd,
  vecDistance,
  vecDot,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { composePlacements, transformPointBy } from "#foundation/geometry/placement.ts";
import { circleOfEdge } from "#kernel/library/geometry/circle-of-edge.ts";
import { curveEnds } from "#kernel/library/geometry/edge-geometry.ts";
import { faceNormalAt } from "#kernel/library/geometry/face-normals.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { booleanWithHistory } from "#kernel/operations/boolean.ts";
import { polygonFace, prismOf, rodOf, turnOf } from "#kernel/operations/solids/prisms-and-turns.ts";

import { bentKite } from "./bent-kite.ts";
import { ringWall } from "./face-wall.ts";
import type { InnerEdge, ThicknessOf } from "./inner-edges.ts";
import { upToAxis } from "./up-to-axis.ts";

/** In millimetres. */
const SAME_PLACE = 1e-6;

/**
 * What closes the gap behind an inner edge: the walls of both its faces run on until they meet, or round it where that
 * is too far. It goes on beyond either end as far as asked,
 * a round one only where edges along its axis end as well. Null behind curves other than circles.
 */
export function cornerWall(
  context: KernelContext,
  solid: TopoDS_Shape,
  index: number,
  { reaches, isBent }: InnerEdge,
  thicknessOf: ThicknessOf,
  beyond: (end: Vec3, axis?: Vec3) => number,
): TopoDS_Shape | null {
  const { oc, topologyOf } = context;
  const { edges, edgeFaces, edgeGeoms, faces } = topologyOf(solid);
  const [edge, geometry] = [edges[index], edgeGeoms[index]];
  if (!edge || !geometry) return null;
  const [start, end] = curveEnds(oc, edge);
  const sides = (edgeFaces[index] ?? []).flatMap((face) => {
    const raw = faces[face];
    const normal = raw && faceNormalAt(oc, raw, start);
    return normal ? [{ face: raw, normal, thickness: thicknessOf(face) }] : [];
  });
  const [first, second] = sides;
  const section = first && second && reaches ? kite(start, first, second) : null;
  // Those of lofts may be straight without being lines.
  if (vecDistance(start, end) > geometry.length - SAME_PLACE) {
    const along = vecNormalize(vecSub(end, start));
    const before = vecScale(along, -beyond(start));
    const length = geometry.length + beyond(start) + beyond(end);
    if (first && second && section) {
      const bent = isBent ? bentKite(oc, vecAdd(start, before), first, second) : null;
      const foot = section.map((corner) => vecAdd(corner, before));
      return prismOf(oc, bent ?? polygonFace(oc, foot), vecScale(along, length));
    }
    return rodOf(oc, vecAdd(start, before), along, Math.min(...sides.map((side) => side.thickness)), length);
  }
  const circle = circleOfEdge(oc, edge);
  if (!circle) return mitre(context, solid, edgeFaces[index] ?? [], thicknessOf);
  if (!section) return null;
  const { centre, axis, radius } = circle;
  const outwards = vecNormalize(vecSub(start, centre));
  // It would cross the axis of a circle smaller than the wall is thick.
  const kept = upToAxis(section, centre, outwards);
  if (vecDistance(start, end) < SAME_PLACE) return turnOf(oc, polygonFace(oc, kept), centre, axis);
  const [before, after] = [beyond(start, axis), beyond(end, axis)];
  const back = composePlacements([{ kind: "rotate", point: centre, axis, angle: -before / radius }]);
  const foot = kept.map((corner) => transformPointBy(back, corner));
  const turn = (geometry.length + before + after) / radius;
  return turnOf(oc, polygonFace(oc, foot), centre, axis, turn < 2 * Math.PI ? turn : undefined);
}

/** Behind an edge between two round faces, as of roundings that meet at a corner, lies what the walls of both share. */
function mitre(
  { oc, topologyOf, describeFace }: KernelContext,
  solid: TopoDS_Shape,
  sides: readonly number[],
  thicknessOf: ThicknessOf,
): TopoDS_Shape | null {
  const { faces } = topologyOf(solid);
  const [first, second] = sides.flatMap((side) => {
    const face = faces[side];
    if (!face) return [];
    const { id } = describeFace(face);
    if (id.type !== "cylinder") return [];
    const thickness = thicknessOf(side);
    return ringWall(oc, face, id.convex, thickness, [thickness, thickness]);
  });
  return first && second ? booleanWithHistory(oc, "common", first, second).shape : null;
}

interface Side {
  readonly normal: Vec3;
  readonly thickness: number;
}

/** Between the place on the edge, the inner sides of both walls, and where these meet. */
function kite(place: Vec3, first: Side, second: Side): readonly Vec3[] {
  const behind = ({ normal, thickness }: Side) => vecAdd(place, vecScale(normal, -thickness));
  const cos = vecDot(first.normal, second.normal);
  const share = (own: Side, other: Side) =>
    vecScale(own.normal, (other.thickness * cos - own.thickness) / (1 - cos * cos));
  const meeting = vecAdd(place, vecAdd(share(first, second), share(second, first)));
  // An opening has no wall.
  const others = [behind(first), meeting, behind(second)].filter((corner) => vecDistance(corner, place) > SAME_PLACE);
  return [place, ...others];
}
