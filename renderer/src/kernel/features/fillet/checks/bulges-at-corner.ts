import { vecDistance, vecLength, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { boxAround, boxSize } from "#foundation/geometry/box3.ts";
import { sampleEdges, toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import { pointToShapeDistance } from "#kernel/library/geometry/shape-distance.ts";
import { compoundOf } from "#kernel/library/shapes.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { rawEdges } from "#kernel/topology/raw-edges.ts";

import { isMadeBy } from "../blended-face.ts";

const GRID = [0.25, 0.5, 0.75];
/** As a share of the border's size; sound faces stay below an eighth. */
const WIDEST_BULGE = 0.5;
/** In radii: even at a knife edge, the middle of a fillet lies less far from its border. */
const WIDEST_FILLET = 1.5;

/**
 * Whether a new face stands far out of its border, or goes on far inside of it. The library fills corners so where the
 * edges beside the blend meet almost tangentially, and takes no notice of what the face runs through.
 */
export function bulgesAtCorner(
  { oc, topologyOf }: Pick<KernelContext, "oc" | "topologyOf">,
  { shape, faces }: NamedShape,
  { id, radius }: { readonly id: string; readonly radius: number },
): boolean {
  const topology = topologyOf(shape);
  return topology.faces.some((face, index) => {
    if (!isMadeBy(id, faces[index]) || faces[index]?.surface !== "other") return false;
    const edges = rawEdges(topology, topology.faceEdges[index] ?? []);
    const border = sampleEdges(oc, edges);
    const { UMin, UMax, VMin, VMax } = oc.BRepTools.UVBounds(face, 0, 0, 0, 0);
    const points = new oc.BRepAdaptor_Surface(face, false);
    const inside = GRID.flatMap((u) =>
      GRID.map((v) => toVec3(points.Value(UMin + u * (UMax - UMin), VMin + v * (VMax - VMin)))),
    );
    const [size, whole] = [border, [...border, ...inside]].map((places) => boxSize(boxAround(places)));
    const isFar = (place: Vec3) =>
      border.every((other) => vecDistance(place, other) > WIDEST_FILLET * radius) &&
      pointToShapeDistance(oc, place, compoundOf(oc, edges)) > WIDEST_FILLET * radius;
    const isBulge =
      !!size && !!whole && whole.some((length, axis) => length - (size[axis] ?? 0) > WIDEST_BULGE * vecLength(size));
    return isBulge || inside.some(isFar);
  });
}
