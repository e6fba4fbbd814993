import type { TopoDS_Edge, TopoDS_Shape } from "#kernel/library/oc.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { liesOnFaceSurface } from "#kernel/naming/face-identity.ts";
import type { ProfileSegment, ResolvedProfile } from "#kernel/sketches/resolve-profiles.ts";

import { keyNewShapeBy } from "./key-new-shape.ts";

/** What the operation that made a solid of a profile knows of its faces. Shapes that are none of them are ignored. */
export interface ProfileShapeHistory {
  readonly generated: (edge: TopoDS_Edge) => readonly TopoDS_Shape[];
  /** The cap at the profile. */
  readonly first?: TopoDS_Shape | undefined;
  /** The cap at the far end. */
  readonly last?: TopoDS_Shape | undefined;
  /** The curve that a side is named after of which the operation doesn't tell; of those with their middle on it. */
  readonly nameOf?: (side: number, beside: readonly ProfileSegment[]) => string | undefined;
}

/** Names the caps "start" and "end", and each side after the segment of the profile that it was swept from. */
export function keyProfileSolid(
  context: Pick<KernelContext, "topologyOf" | "describeShape" | "withKeys">,
  featureId: string,
  shape: TopoDS_Shape,
  { profileIndex, segments }: Pick<ResolvedProfile, "profileIndex" | "segments">,
  { generated, first, last, nameOf = (_, [source]) => source?.segment }: ProfileShapeHistory,
): NamedShape {
  const { faceIndexOf } = context.topologyOf(shape);
  const keys = new Map<number, string>();
  const offer = (face: TopoDS_Shape | undefined, key: string): void => {
    const position = face && !face.IsNull() ? faceIndexOf(face) : -1;
    if (!keys.has(position)) keys.set(position, key);
  };
  const sideKey = (segment: string) => `${featureId}:side:${profileIndex}:${segment}`;

  offer(last, `${featureId}:end:${profileIndex}`);
  offer(first, `${featureId}:start:${profileIndex}`);
  for (const { edge, segment } of segments) for (const face of generated(edge)) offer(face, sideKey(segment));

  return keyNewShapeBy(context, shape, (face, position) => {
    const known = keys.get(position);
    if (known) return known;
    const segment = nameOf(
      position,
      segments.filter(({ midpoint }) => liesOnFaceSurface(face.id, midpoint)),
    );
    return segment === undefined ? `${featureId}:new` : sideKey(segment);
  });
}
