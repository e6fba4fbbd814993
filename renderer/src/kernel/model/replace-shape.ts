import type { TopoDS_Shape } from "#kernel/library/oc.ts";

import type { BodyRecord, EvaluationState } from "./evaluation-state.ts";
import type { KernelContext, NamedShape } from "./kernel-context.ts";

/** Gives the body another shape, and makes it the one touched last. */
export function replaceShape(
  state: Pick<EvaluationState, "touch">,
  body: BodyRecord,
  { shape, faces }: NamedShape,
): void {
  body.shape = shape;
  body.faces = faces;
  state.touch(body.id);
}

/** What is made of a shape that descends from a mesh does so too. */
export function handOnMeshOrigin(
  { meshDerivedShapes }: Pick<KernelContext, "meshDerivedShapes">,
  source: TopoDS_Shape,
  result: TopoDS_Shape,
): void {
  if (meshDerivedShapes.has(source)) meshDerivedShapes.add(result);
}
