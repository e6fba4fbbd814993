import type { TopoDS_Shape } from "../../library/oc.ts";
import type { KernelContext } from "../../model/kernel-context.ts";
import { isSamePart, motionBetween, type ImportedPart } from "../imported-part.ts";

/**
 * Surface modellers write a finished part as its closed skin. It measures and looks like a solid, but can't be joined,
 * split or hollowed. Its faces keep their order, and so their names.
 */
export function closedShellsAsSolids(context: KernelContext, parts: readonly ImportedPart[]): readonly ImportedPart[] {
  const made: { readonly shell: TopoDS_Shape; readonly solid: TopoDS_Shape }[] = [];
  return parts.map((part) => {
    const shell = part.shape;
    if (shell.ShapeType() !== "TopAbs_SHELL") return part;
    // A part that an assembly uses several times stays one shape.
    const twin = made.find((other) => isSamePart(other.shell, shell));
    const motion = twin && motionBetween(twin.shell, shell);
    if (motion) return { ...part, shape: twin.solid.Moved(motion.location, false) };
    const solid = solidWithin(context, shell);
    if (!solid) return part;
    made.push({ shell, solid });
    return { ...part, shape: solid };
  });
}

function solidWithin({ oc, isSolidValid }: KernelContext, shell: TopoDS_Shape): TopoDS_Shape | null {
  if (!oc.BRep_Tool.IsClosed(shell)) return null;
  const maker = new oc.BRepBuilderAPI_MakeSolid();
  maker.Add(oc.TopoDS.Shell(shell));
  const solid = maker.Solid();
  return isSolidValid(solid) ? solid : null;
}
