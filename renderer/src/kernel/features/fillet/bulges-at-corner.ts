import { vecLength } from "#foundation/basics/math/vec3.ts";
import { boxAround, boxSize } from "#foundation/geometry/box3.ts";

import { sampleEdges, toVec3 } from "../../library/edge-geometry.ts";
import type { KernelContext, NamedShape } from "../../model/kernel-context.ts";

import { rawEdges } from "./blend-options.ts";

const GRID = [0.25, 0.5, 0.75];
/** As a share of the border's size; sound faces stay below an eighth. */
const WIDEST_BULGE = 0.5;

/**
 * Whether a new face stands far out of its border. The library fills corners so where the edges beside the blend meet
 * almost tangentially, and takes no notice of what the face runs through.
 */
export function bulgesAtCorner(
  { oc, topologyOf }: Pick<KernelContext, "oc" | "topologyOf">,
  { shape, faces }: NamedShape,
  featureId: string,
): boolean {
  const topology = topologyOf(shape);
  return topology.faces.some((face, index) => {
    const { key, surface } = faces[index] ?? {};
    if (!key?.startsWith(`${featureId}:`) || surface !== "other") return false;
    const border = sampleEdges(oc, rawEdges(topology, topology.faceEdges[index] ?? []));
    const { UMin, UMax, VMin, VMax } = oc.BRepTools.UVBounds(face, 0, 0, 0, 0);
    const points = new oc.BRepAdaptor_Surface(face, false);
    const inside = GRID.flatMap((u) =>
      GRID.map((v) => toVec3(points.Value(UMin + u * (UMax - UMin), VMin + v * (VMax - VMin)))),
    );
    const [size, whole] = [border, [...border, ...inside]].map((places) => boxSize(boxAround(places)));
    return (
      !!size && !!whole && whole.some((length, axis) => length - (size[axis] ?? 0) > WIDEST_BULGE * vecLength(size))
    );
  });
}
