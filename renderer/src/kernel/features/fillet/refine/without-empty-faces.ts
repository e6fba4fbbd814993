import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { unlessItFails } from "#kernel/model/unless-it-fails.ts";

import { joinFaces } from "./join-faces.ts";

/** A narrower face is none, in millimetres. */
const WIDTH = 1e-6;
/** In millimetres. */
const JOINT = 1e-5;

/**
 * The blended body without the faces that the library leaves between two edges on one curve, where blends meet. They have
 * no triangles, and the meshes on both sides would end at different points of the curve.
 */
export function withoutEmptyFaces(context: KernelContext, blended: NamedShape): NamedShape {
  const { topologyOf, describeShape, withKeys, isSolidValid } = context;
  const { shape, faces } = blended;
  const topology = topologyOf(shape);
  const kept = topology.faces.map((face, index) => {
    const lengths = (topology.faceEdges[index] ?? []).map((edge) => topology.edgeGeoms[edge]?.length ?? 0);
    const halfBorder = lengths.reduce((sum, length) => sum + length, 0) / 2;
    return (faces[index]?.area ?? 0) < WIDTH * halfBorder ? null : face;
  });
  if (!kept.includes(null)) return blended;
  return (
    unlessItFails(context, () => {
      const joined = joinFaces(context, shape, topology, kept, JOINT);
      const names = joined.origins.flatMap((origin) => faces[origin] ?? []);
      if (!isSolidValid(joined.shape)) return null;
      return { shape: joined.shape, faces: withKeys(describeShape(joined.shape), names) };
    }) ?? blended
  );
}
