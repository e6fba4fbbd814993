import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import type { OperationHistory } from "#kernel/topology/operation-history.ts";

/** The history of an operation on a twin of a shape, such as a copy, as if it had been the shape itself. */
export function historyOfTwins(
  history: OperationHistory,
  /** Answers a part that has no twin as it is. */
  twinOf: (part: TopoDS_Shape) => TopoDS_Shape,
): OperationHistory {
  return {
    modified(source) {
      const twin = twinOf(source);
      const modified = history.modified(twin);
      return modified.length > 0 || twin === source || history.isDeleted(twin) ? modified : [twin];
    },
    generated: (source) => history.generated(twinOf(source)),
    isDeleted: (source) => history.isDeleted(twinOf(source)),
    free: () => history.free(),
  };
}
