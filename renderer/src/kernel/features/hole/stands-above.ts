/*
 * Looks for faces of the body in the space just above the mouth of each hole. Boxes sort out first
 * the whole body, then single faces; exact distances are measured only between a short cylinder at
 * the point and the faces whose boxes meet its own.
 */
import { vecDot, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { boxCentre, boxReach, type Box3 } from "#foundation/geometry/box3.ts";
import type { MakerFrame } from "#foundation/model/maker/generator-frame.ts";
import { areApart, roughBoxOf } from "#kernel/library/geometry/boxes.ts";
import { nearestPlaces } from "#kernel/library/geometry/shape-distance.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { frameSolids } from "#kernel/operations/solids/frame-solids.ts";

/** In millimetres. */
const TOUCHING = 1e-3;

/** Whether a part of the body, such as a wall beside the hole, is in the way of its mouth up to that height. */
export function standsAbove(
  { oc, boundsOf, topologyOf }: Pick<KernelContext, "oc" | "boundsOf" | "topologyOf">,
  body: TopoDS_Shape,
  frame: MakerFrame,
  points: readonly Vec3[],
  mouth: { readonly radius: number; readonly height: number },
): boolean {
  const { origin, u, v, n } = frame;
  // As n runs into the body, this is how far the box reaches above the face.
  const rises = (box: Box3): boolean => vecDot(vecSub(origin, boxCentre(box)), n) + boxReach(box, n) > TOUCHING;
  if (!rises(boundsOf(body))) return false;
  const above = topologyOf(body)
    .faces.map((face) => ({ face, box: roughBoxOf(oc, face) }))
    .filter(({ box }) => rises(box));
  return points.some((point) => {
    const away = vecSub(point, origin);
    const through = [vecDot(away, u), vecDot(away, v)] as const;
    // The cylinder keeps 0.001 clear of the face and of walls that just touch the rim. That is
    // more than the 0.0005 that counts as contact below, so neither is taken for an obstacle.
    const room = frameSolids(oc, frame).cylinder(mouth.radius - TOUCHING, -mouth.height, -TOUCHING, through);
    const roomBox = roughBoxOf(oc, room);
    return above.some(
      ({ face, box }) => !areApart(box, roomBox) && (nearestPlaces(oc, room, face)?.Value() ?? Infinity) < TOUCHING / 2,
    );
  });
}
