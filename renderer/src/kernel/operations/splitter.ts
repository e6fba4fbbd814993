import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { listOfShapes, require3dShape } from "#kernel/library/shapes.ts";
import type { OperationResult } from "#kernel/topology/operation-history.ts";

import { historyOf } from "./maker-history.ts";

/** Cuts the shape wherever the tools cross it, be they solids, faces or edges; null when the library reports errors. */
export function splitWithHistory(oc: Oc, shape: TopoDS_Shape, tools: readonly TopoDS_Shape[]): OperationResult | null {
  const splitter = new oc.BRepAlgoAPI_Splitter();
  splitter.SetArguments(listOfShapes(oc, [shape]));
  splitter.SetTools(listOfShapes(oc, tools));
  splitter.SetNonDestructive(true);
  splitter.Build(new oc.Message_ProgressRange());
  if (splitter.HasErrors()) return null;
  return { shape: require3dShape(oc, splitter.Shape(), "The split"), history: historyOf(splitter) };
}
