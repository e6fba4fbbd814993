import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import type { OperationHistory } from "#kernel/topology/operation-history.ts";

/** The history of an operation on the result of another one, as if both had been one. */
export function chainHistories(first: OperationHistory, second: OperationHistory): OperationHistory {
  const modified = (source: TopoDS_Shape) => successors(first, source).flatMap((shape) => successors(second, shape));
  return {
    modified,
    generated: (source) => [
      ...first.generated(source).flatMap((shape) => successors(second, shape)),
      ...successors(first, source).flatMap((shape) => second.generated(shape)),
    ],
    isDeleted: (source) => modified(source).length === 0,
    free() {
      first.free();
      second.free();
    },
  };
}

/** What the operation made of the shape, be it the shape itself. */
function successors(history: OperationHistory, shape: TopoDS_Shape): readonly TopoDS_Shape[] {
  const modified = history.modified(shape);
  return modified.length > 0 || history.isDeleted(shape) ? modified : [shape];
}
