/*
 * Prepares the document state against which commands are evaluated for an API client. It puts the
 * client's selection in place of the user's in a copy, so the store stays as it is, and rejects
 * named items that can't be found.
 */
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import type { DocumentState } from "#store/document/document-state.ts";

import { ApiError } from "../errors/api-error.ts";
import type { ApiHandlerContext, ApiParams } from "../session/handler-context.ts";
import { readSelectionItems } from "../session/selection-items.ts";

/** The document as the commands are to see it: with the selection that the client names or works on. */
export function commandState(context: ApiHandlerContext, { selection: named }: ApiParams): DocumentState {
  const state = context.state();
  const selection = named === undefined ? context.selection() : readSelectionItems(named);
  // Compared by identity: if the session works with the user's own selection, the state is passed
  // on without a copy.
  if (selection === state.selection) return state;
  // Only items named in the call are checked; the session's own selection is taken as it is. The
  // first missing item ends up in the error.
  const missing = named === undefined ? undefined : selection.find((item) => !exists(state, item));
  if (!missing) return { ...state, selection };
  throw new ApiError("referenceNotFound", `Selection item not found: ${JSON.stringify(missing)}`, {
    hint: "Use the keys of faces.list / edges.list / bodies.list / features.list (faceKey, edgeKey).",
    details: { item: missing },
  });
}

/**
 * There is no default case, so with the boolean return type a new kind of item fails to compile
 * until it is handled. For items of a step only the step's id is looked up, not a region or curve
 * in it. Meshes and world axes are accepted unchecked.
 */
function exists({ evaluation, features }: DocumentState, item: SelectionItem): boolean {
  switch (item.kind) {
    case "body":
      return findBody(evaluation, item.bodyId) !== undefined;
    case "face":
      return findBody(evaluation, item.bodyId)?.faces.some(({ key }) => key === item.faceKey) ?? false;
    case "edge":
      return findBody(evaluation, item.bodyId)?.edges.some(({ key }) => key === item.edgeKey) ?? false;
    case "feature":
    case "sketchProfile":
    case "sketchCurve":
    case "datum":
      return features.some(({ id }) => id === item.featureId);
    case "mesh":
    case "worldAxis":
      return true;
  }
}
