/*
 * Answers history queries by asking the maker at the time of the call, so the maker must live
 * until the history is freed.
 */
import type { BRepBuilderAPI_MakeShape } from "replicad-opencascadejs";

import { isDeleted } from "#kernel/library/arena.ts";
import { drainList } from "#kernel/library/shapes.ts";
import type { OperationHistory } from "#kernel/topology/operation-history.ts";

/** The history that the library's own operation object keeps. */
export const historyOf = (maker: BRepBuilderAPI_MakeShape): OperationHistory => ({
  modified: (source) => drainList(maker.Modified(source)),
  generated: (source) => drainList(maker.Generated(source)),
  isDeleted: (source) => maker.IsDeleted(source),
  free() {
    // Deleting a library object twice throws, so a repeated free does nothing.
    if (!isDeleted(maker)) maker.delete();
  },
});
