import type { TopoDS_Edge, TopoDS_Shape } from "../library/oc.ts";
import type { KernelContext, NamedShape } from "../model/kernel-context.ts";
import type { FaceName } from "../naming/face-record.ts";
import { numberFaceNames } from "../naming/name-faces.ts";
import type { ProfileSegment } from "../sketches/resolve-profiles.ts";

/** What became of a profile that was swept to a solid. */
export interface SweptProfile {
  readonly shape: TopoDS_Shape;
  /** The faces at both ends. */
  readonly first: TopoDS_Shape;
  readonly last: TopoDS_Shape;
  /** The faces that an edge of the profile left behind. */
  readonly facesAlong: (edge: TopoDS_Edge) => readonly TopoDS_Shape[];
}

export interface SweptFaceNames {
  readonly first: FaceName;
  readonly last: FaceName;
  /** The key of what runs along a segment. */
  readonly side: (segment: string) => string;
  /** For whatever has no other. */
  readonly other: string;
}

/** Names the faces of a swept solid after their part in the sweep, so that they keep their names when sizes change. */
export function nameSweptFaces(
  { topologyOf, describeShape, withKeys }: Pick<KernelContext, "topologyOf" | "describeShape" | "withKeys">,
  { shape, first, last, facesAlong }: SweptProfile,
  segments: readonly Pick<ProfileSegment, "edge" | "segment">[],
  { first: firstName, last: lastName, side, other }: SweptFaceNames,
): NamedShape {
  const topology = topologyOf(shape);
  const names: FaceName[] = topology.faces.map(() => ({ key: other, aliases: [] }));
  const give = (name: FaceName, face: TopoDS_Shape): void => {
    const position = topology.faceIndexOf(face);
    if (position >= 0) names[position] = name;
  };
  for (const { edge, segment } of segments) {
    for (const face of facesAlong(edge)) give({ key: side(segment), aliases: [] }, face);
  }
  give(firstName, first);
  give(lastName, last);
  const faces = describeShape(shape);
  return { shape, faces: withKeys(faces, numberFaceNames(names, faces)) };
}
