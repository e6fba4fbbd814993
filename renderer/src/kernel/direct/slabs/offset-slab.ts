import { vecDistance, vecScale } from "#foundation/basics/math/vec3.ts";
import { stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";
import { toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import { faceMidNormal } from "#kernel/library/geometry/face-geometry.ts";
import { nearestParameters } from "#kernel/library/geometry/face-normals.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";
import { failingAs } from "#kernel/model/failing-as.ts";
import type { KernelContext, NamedShape, ResolvedFace } from "#kernel/model/kernel-context.ts";
import { prismOf } from "#kernel/operations/solids/prisms-and-turns.ts";
import { fitArcs } from "#kernel/sketches/fit-arcs.ts";
import type { FaceRecord } from "#kernel/topology/face-record.ts";

import { findOffsetImage } from "./find-offset-image.ts";
import { turnsInsideOut } from "./room-to-move.ts";
import { thickenFace } from "./thicken-face.ts";

export const INSIDE_OUT = "Offset Face failed: the offset face turns inside out";

/**
 * The solid between a face and where the distance along its normal takes it: joined to the body or cut from it, it
 * moves the face. `position` tells the faces apart that one step moves.
 */
export function offsetSlab(
  context: KernelContext,
  featureId: string,
  position: number,
  base: ResolvedFace,
  distance: number,
): NamedShape {
  const { face, geom } = base;
  if (turnsInsideOut(context.oc, face, distance)) throw new FeatureError(INSIDE_OUT);
  const slab = failingAs(context, "Offset Face", () =>
    // A prism has true cylinders for sides, which merge with those of the body.
    geom.normal
      ? prismOf(context.oc, fitArcs(context.oc, base, undefined, distance < 0).face, vecScale(geom.normal, distance))
      : thickenFace(context, face, distance),
  );
  if (!(context.volumeOf(slab) > 0)) throw new FeatureError(INSIDE_OUT);
  const images = geom.id.type === "other" ? imagesOf(context, face, slab, distance) : undefined;
  return nameSlab(context, featureId, position, geom, distance, slab, images);
}

/** The centre of a cone or a ring hardly moves with it, so its image is known by how far it lies from the surface. */
function imagesOf(
  { oc, topologyOf }: KernelContext,
  face: TopoDS_Face,
  slab: TopoDS_Shape,
  distance: number,
): readonly number[] {
  const surface = oc.BRep_Tool.Surface(face);
  return topologyOf(slab).faces.flatMap((candidate, index) => {
    const { point } = faceMidNormal(oc, candidate);
    const foot = nearestParameters(oc, surface, point);
    return foot && vecDistance(point, toVec3(surface.Value(...foot))) > 0.95 * Math.abs(distance) ? index : [];
  });
}

/** The moved face keeps its key; those between the old place and the new one are new. */
export function nameSlab(
  { describeShape, withKeys }: Pick<KernelContext, "describeShape" | "withKeys">,
  featureId: string,
  position: number,
  moved: FaceRecord,
  distance: number,
  shape: TopoDS_Shape,
  knownImages?: readonly number[],
): NamedShape {
  const faces = describeShape(shape);
  const images = knownImages ?? [findOffsetImage(moved, faces, Math.abs(distance))];
  let sides = 0;
  const names = faces.map((_, index) =>
    images.includes(index)
      ? { key: stripDuplicateSuffix(moved.key), aliases: moved.aliases }
      : { key: `${featureId}:side:${position}:${sides++}`, aliases: [] },
  );
  return { shape, faces: withKeys(faces, names) };
}
