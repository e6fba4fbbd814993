import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { compoundOf, contains, explore, facesOf } from "#kernel/library/shapes.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { closeSolid, sewShell } from "#kernel/operations/solids/sew-faces.ts";

import { isSamePart, motionBetween, type ImportedPart } from "../imported-part.ts";

/** In millimetres. */
const SEWING_TOLERANCE = 1e-3;
/** More of them are a mesh, which is slow to sew and hardly ever joined. */
const MOST_LOOSE_FACES = 1000;
const NOT_CLOSED = "The faces do not close into a solid";

/**
 * Surface modellers write a finished part as its closed skin. It measures and looks like a solid, but can't be joined,
 * split or hollowed. Its faces keep their order, and so their names.
 */
export function closedShellsAsSolids(context: KernelContext, parts: readonly ImportedPart[]): readonly ImportedPart[] {
  const { oc } = context;
  const made: { readonly skin: TopoDS_Shape; readonly solid: TopoDS_Shape }[] = [];
  return parts.map((part) => {
    const skin = part.shape;
    if (contains(oc, skin, "TopAbs_SOLID")) return part;
    // A part that an assembly uses several times stays one shape.
    const twin = made.find((other) => isSamePart(other.skin, skin));
    const motion = twin && motionBetween(twin.skin, skin);
    if (motion) return { ...part, shape: twin.solid.Moved(motion.location, false) };
    const solid = solidOfShells(context, skin) ?? solidOfLooseFaces(context, skin);
    if (!solid) return part;
    made.push({ skin, solid });
    return { ...part, shape: solid };
  });
}

function solidOfShells(context: KernelContext, skin: TopoDS_Shape): TopoDS_Shape | null {
  const { oc } = context;
  if (contains(oc, skin, "TopAbs_FACE", "TopAbs_SHELL")) return null;
  const solids = [...explore(oc, skin, "TopAbs_SHELL")].map((shell) => solidWithin(context, shell));
  const sound = solids.filter((solid) => solid !== null);
  const [first] = sound;
  if (!first || sound.length < solids.length) return null;
  return sound.length === 1 ? first : compoundOf(oc, sound);
}

/** Some programs write faces that touch but share no edge. */
function solidOfLooseFaces(context: KernelContext, skin: TopoDS_Shape): TopoDS_Shape | null {
  const { oc, isFailure } = context;
  const faces = facesOf(oc, skin);
  if (faces.length > MOST_LOOSE_FACES) return null;
  try {
    const { shape, origins } = sewShell(oc, faces, SEWING_TOLERANCE, NOT_CLOSED);
    const sewn = facesOf(oc, shape);
    const inOrder = faces.flatMap((_, index) => sewn[origins.indexOf(index)] ?? []);
    if (inOrder.length < faces.length || !oc.BRep_Tool.IsClosed(shape)) return null;
    const shell = shape.EmptyCopied();
    const builder = new oc.TopoDS_Builder();
    for (const face of inOrder) builder.Add(shell, face);
    shell.Closed(true);
    const solid = closeSolid(oc, [shell], NOT_CLOSED);
    return context.isSolidValid(solid) ? solid : null;
  } catch (error) {
    if (isFailure(error) && !(error instanceof FeatureError)) throw error;
    return null;
  }
}

function solidWithin({ oc, isSolidValid }: KernelContext, shell: TopoDS_Shape): TopoDS_Shape | null {
  if (!oc.BRep_Tool.IsClosed(shell)) return null;
  const maker = new oc.BRepBuilderAPI_MakeSolid();
  maker.Add(oc.TopoDS.Shell(shell));
  const solid = maker.Solid();
  return isSolidValid(solid) ? solid : null;
}
