import type { Oc, TopoDS_Shape } from "../library/oc.ts";

/** The shapes side by side as one; operations expect that they don't touch each other. */
export function compoundOf(oc: Oc, shapes: readonly TopoDS_Shape[]): TopoDS_Shape {
  const compound = new oc.TopoDS_Compound();
  const builder = new oc.TopoDS_Builder();
  builder.MakeCompound(compound);
  for (const shape of shapes) builder.Add(compound, shape);
  return compound;
}
