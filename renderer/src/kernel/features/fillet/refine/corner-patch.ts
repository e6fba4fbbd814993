import type { TopoDS_Edge, TopoDS_Face } from "#kernel/library/oc.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";

/** An edge of a patch, and the face beyond it that the patch continues smoothly. */
export interface PatchBorder {
  readonly edge: TopoDS_Edge;
  readonly face: TopoDS_Face;
}

/** A smooth face between the borders. */
export function patchCorner(
  { oc, fail, isFailure }: Pick<KernelContext, "oc" | "fail" | "isFailure">,
  borders: readonly PatchBorder[],
): TopoDS_Face {
  const problem = "Fillet failed: a corner could not be filled (try another corner type)";
  try {
    const maker = new oc.BRepOffsetAPI_MakeFilling(3, 15, 2, false, 1e-5, 1e-4, 0.01, 0.1, 8, 9);
    for (const { edge, face } of borders) maker.Add(edge, face, "GeomAbs_G1", true);
    maker.Build(new oc.Message_ProgressRange());
    return maker.IsDone() ? oc.TopoDS.Face(maker.Shape()) : fail(problem);
  } catch (error) {
    if (isFailure(error)) throw error;
    return fail(problem);
  }
}
