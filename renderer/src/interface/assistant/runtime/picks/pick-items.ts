/*
 * Translates between three forms of a picked thing: the selection item of the document, the
 * reference that an agent sends, and the PickItem that goes back as an answer. Agent references
 * become selection items first and then take the same way to an answer as the user's own
 * selection, so both get their names and shapes from pickAnswerItem. A reference that fits nothing
 * in the document ends in an ApiError that names its place in the list.
 */
import { isString } from "#foundation/basics/values/value-tests.ts";
import { findBody, findEdge } from "#foundation/model/evaluation/find-topology.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import type { DocumentState } from "#store/document/document-state.ts";

import type { PickCandidate, PickItem, PickKind } from "../assistant-state.ts";
import { referenceLabel } from "../references.ts";

const MAX_NOTE = 40;

type PickableDocument = Pick<DocumentState, "evaluation" | "features">;
type Reference = Readonly<Record<string, unknown>>;

/** Null for what an agent can't ask for. */
export function pickAnswerItem(selection: SelectionItem, document: PickableDocument): PickItem | null {
  const name = referenceLabel(selection, document)?.label ?? selection.kind;
  // Without a default, the compiler reports a new selection kind that has no case here, because
  // the function could then end without a return.
  switch (selection.kind) {
    case "body":
      return { kind: "body", bodyId: selection.bodyId, name };
    case "face":
      return { kind: "face", bodyId: selection.bodyId, key: selection.faceKey, name };
    case "edge":
      return { kind: "edge", bodyId: selection.bodyId, key: selection.edgeKey, name };
    case "sketchProfile": {
      const { featureId, regionKey } = selection;
      // An absent region leaves the property out altogether instead of setting it to undefined.
      return { kind: "sketchProfile", featureId, ...(regionKey !== undefined && { regionKey }), name };
    }
    // A datum is answered as the feature it belongs to; selectionOfKinds counts it as one for the
    // same reason.
    case "feature":
    case "datum":
      return { kind: "feature", featureId: selection.featureId, name };
    case "mesh":
    case "sketchCurve":
    case "worldAxis":
      return null;
    // no default
  }
}

/** What the user has selected of the kinds that were asked for. */
export const selectionOfKinds = (
  selection: readonly SelectionItem[],
  kinds: readonly PickKind[],
): readonly SelectionItem[] =>
  selection.filter(({ kind }) => kinds.some((wanted) => wanted === (kind === "datum" ? "feature" : kind)));

/**
 * One bad reference makes the whole call throw, so the list is never shortened and an index here
 * is still the index of the agent's reference.
 */
export const resolvePickCandidates = (
  references: readonly Reference[],
  document: PickableDocument,
): readonly PickCandidate[] =>
  references.map((reference, index) => {
    const selection = candidateSelection(reference, `candidates[${index}]`, document);
    const item = pickAnswerItem(selection, document);
    if (!item) throw new ApiError("invalidParams", `candidates[${index}]: can't be picked`);
    // Trimmed before it is cut: a note of 45 characters keeps its first 40, and one of blanks
    // alone is dropped.
    const note = isString(reference.note) ? reference.note.trim().slice(0, MAX_NOTE) : "";
    return { item, selection, name: item.name, ...(note !== "" && { note }) };
  });

function candidateSelection(
  reference: Reference,
  path: string,
  { evaluation, features }: PickableDocument,
): SelectionItem {
  const { featureId, bodyId, key } = reference;
  // A `featureId` wins: if it is a string, `bodyId` and `key` aren't looked at, even when no such
  // step exists.
  if (isString(featureId)) {
    if (features.some(({ id }) => id === featureId)) return { kind: "feature", featureId };
    throw new ApiError("invalidParams", `${path}: no step "${featureId}"`);
  }
  const body = isString(bodyId) ? findBody(evaluation, bodyId) : undefined;
  if (!body) {
    throw new ApiError("invalidParams", `${path}: no body "${String(bodyId)}"`, {
      hint: "Candidates are select.query references: {bodyId, key}, {bodyId} or {featureId}.",
    });
  }
  if (!isString(key)) return { kind: "body", bodyId: body.id };
  // The agent may hold an older key. If a face has the key "b" and the alias "a", a reference with
  // "a" matches it and goes on with "b". Faces are tried before edges.
  const face = body.faces.find((candidate) => candidate.key === key || candidate.aliases.includes(key));
  if (face) return { kind: "face", bodyId: body.id, faceKey: face.key };
  const edge = findEdge(body, key, "exact");
  if (edge) return { kind: "edge", bodyId: body.id, edgeKey: edge.key };
  throw new ApiError("invalidParams", `${path}: no face or edge "${key}" on ${body.id}`);
}
