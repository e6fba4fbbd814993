import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { Oc, TopoDS_Face, TopoDS_Shape, TopoDS_Wire } from "#kernel/library/oc.ts";
import { explore, hasFaces } from "#kernel/library/shapes.ts";
import { holdsVolume } from "#kernel/measures/solid-validity.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";

/** The shape, when it is a solid or several and holds a volume; `what` names the operation that made it. */
export function requireClosedSolid(
  { oc, volumeOf }: Pick<KernelContext, "oc" | "volumeOf">,
  shape: TopoDS_Shape,
  what: string,
): TopoDS_Shape {
  const type = shape.IsNull() ? null : shape.ShapeType();
  if ((type !== "TopAbs_SOLID" && type !== "TopAbs_COMPOUND") || !hasFaces(oc, shape)) {
    throw new FeatureError(`${what} did not produce a solid`);
  }
  if (!holdsVolume(volumeOf(shape))) throw notClosed(what);
  return shape;
}

/** The outline of a profile, for operations that can't make holes. */
export function outerWireOnly(oc: Oc, face: TopoDS_Face): TopoDS_Wire {
  const [outer, hole] = explore(oc, face, "TopAbs_WIRE");
  if (!outer || hole) throw new FeatureError("Profiles with holes are not supported yet");
  return oc.TopoDS.Wire(outer);
}

/** For operations whose result the library doesn't check itself. */
export function requireSoundSolid(
  context: Pick<KernelContext, "oc" | "volumeOf" | "isSolidValid">,
  shape: TopoDS_Shape,
  what: string,
): TopoDS_Shape {
  if (!context.isSolidValid(requireClosedSolid(context, shape, what))) throw notClosed(what);
  return shape;
}

const notClosed = (what: string) => new FeatureError(`${what} did not produce a closed solid (self-intersection?)`);
