import { compareText } from "#foundation/model/references/topology-keys.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { numberFaceNames } from "#kernel/naming/name-faces.ts";
import type { FaceName } from "#kernel/topology/face-record.ts";

/** A face of a new shape that the maker of the shape knows the part of. */
export interface MarkedFace {
  readonly face: TopoDS_Shape;
  readonly name: FaceName;
}

/** Names the faces of a new shape after their part in it, so that they keep their names when sizes change. */
export function nameMarkedFaces(
  { topologyOf, describeShape, withKeys }: Pick<KernelContext, "topologyOf" | "describeShape" | "withKeys">,
  shape: TopoDS_Shape,
  marks: readonly MarkedFace[],
  /** For faces without a mark. */
  otherKey: string,
): NamedShape {
  const topology = topologyOf(shape);
  const names: FaceName[] = topology.faces.map(() => ({ key: otherKey, aliases: [] }));
  for (const { face, name } of marks) {
    const position = topology.faceIndexOf(face);
    if (position >= 0) names[position] = name;
  }
  const faces = describeShape(shape);
  return { shape, faces: withKeys(faces, numberFaceNames(names, faces)) };
}

/** The name of a face that stands for several parts of one step. */
export function sharedName(keys: readonly string[]): FaceName {
  const [key = "", ...aliases] = keys.toSorted(compareText);
  return { key, aliases };
}
