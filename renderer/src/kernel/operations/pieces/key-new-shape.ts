import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { numberFaceNames } from "#kernel/naming/name-faces.ts";
import type { FaceGeometry, FaceName } from "#kernel/topology/face-record.ts";

type Services = Pick<KernelContext, "describeShape" | "withKeys">;

/** Names every face of a new shape by a rule; faces that get the same key are numbered. */
export function nameNewShapeBy(
  { describeShape, withKeys }: Services,
  shape: TopoDS_Shape,
  nameOf: (face: FaceGeometry, position: number) => FaceName,
): NamedShape {
  const faces = describeShape(shape);
  return { shape, faces: withKeys(faces, numberFaceNames(faces.map(nameOf), faces)) };
}

/** The same for faces without aliases. */
export const keyNewShapeBy = (
  context: Services,
  shape: TopoDS_Shape,
  keyOf: (face: FaceGeometry, position: number) => string,
): NamedShape => nameNewShapeBy(context, shape, (face, position) => ({ key: keyOf(face, position), aliases: [] }));

/** Names every face "{featureId}:{role}:{suffix}". */
export const keyNewShape = (
  context: Services,
  featureId: string,
  suffix: string | number,
  shape: TopoDS_Shape,
  roleOf: (face: FaceGeometry) => string,
): NamedShape => keyNewShapeBy(context, shape, (face) => `${featureId}:${roleOf(face)}:${suffix}`);
