import type { TopoDS_Edge, TopoDS_Shape } from "#kernel/library/oc.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { filletOrChamferWithHistory } from "#kernel/operations/fillet-chamfer.ts";
import type { OperationHistory } from "#kernel/topology/operation-history.ts";

import { misfit } from "./fillet-overflow-error.ts";

export interface RoundedSolid {
  readonly shape: TopoDS_Shape;
  /** For each edge the faces that it was rounded with. Booleans may have cut them since. */
  readonly roundings: readonly (readonly TopoDS_Shape[])[];
  /** What became of the faces of the body, where one operation made the shape of it. */
  readonly history?: OperationHistory;
}

export function roundSolid(
  { oc, isSolidValid }: Pick<KernelContext, "oc" | "isSolidValid">,
  shape: TopoDS_Shape,
  edges: readonly TopoDS_Edge[],
  radius: number,
  /** Says what is wrong with an unsound result. */
  problem: string,
): RoundedSolid {
  const rounded = filletOrChamferWithHistory(oc, "fillet", shape, edges, radius);
  const roundings = edges.map((edge) => rounded.history.generated(edge));
  rounded.history.free();
  return isSolidValid(rounded.shape) ? { shape: rounded.shape, roundings } : misfit(problem);
}
