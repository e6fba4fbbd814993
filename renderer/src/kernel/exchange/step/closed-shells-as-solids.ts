import type { TopoDS_Shape } from "../../library/oc.ts";
import { compoundOf, contains, explore } from "../../library/shapes.ts";
import type { KernelContext } from "../../model/kernel-context.ts";
import { isSamePart, motionBetween, type ImportedPart } from "../imported-part.ts";

/**
 * Surface modellers write a finished part as its closed skin. It measures and looks like a solid, but can't be joined,
 * split or hollowed. Its faces keep their order, and so their names.
 */
export function closedShellsAsSolids(context: KernelContext, parts: readonly ImportedPart[]): readonly ImportedPart[] {
  const { oc } = context;
  const made: { readonly skin: TopoDS_Shape; readonly solid: TopoDS_Shape }[] = [];
  return parts.map((part) => {
    const skin = part.shape;
    if (contains(oc, skin, "TopAbs_SOLID") || contains(oc, skin, "TopAbs_FACE", "TopAbs_SHELL")) return part;
    // A part that an assembly uses several times stays one shape.
    const twin = made.find((other) => isSamePart(other.skin, skin));
    const motion = twin && motionBetween(twin.skin, skin);
    if (motion) return { ...part, shape: twin.solid.Moved(motion.location, false) };
    const solids = [...explore(oc, skin, "TopAbs_SHELL")].map((shell) => solidWithin(context, shell));
    const sound = solids.filter((solid) => solid !== null);
    const [first] = sound;
    if (!first || sound.length < solids.length) return part;
    const solid = sound.length === 1 ? first : compoundOf(oc, sound);
    made.push({ skin, solid });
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
