/*
 * Turns selected items of the model into named references for a chat message and writes them into
 * the prompt. referenceLabel looks an item up in the evaluation or the feature list and gives it a
 * key, a label and the item itself. selectionReferences applies that to a selection, and
 * mergeReferences joins lists by the key. promptWithReferences looks the items up again, since the
 * model may have changed after they were attached.
 */
import { findBody, findEdge, findFace } from "#foundation/model/evaluation/find-topology.ts";
import { bodyDisplayName } from "#foundation/model/items/items-meta.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { edgeDisplayName, faceDisplayName } from "#interface/agent-api/references/readable-names.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { itemsStore } from "#store/items-store.ts";

import type { MessageReference } from "./assistant-state.ts";

export const MAX_REFERENCES = 24;

type ReferableDocument = Pick<DocumentState, "evaluation" | "features">;

/** Null for what is gone, and for what agents have no name for. */
export function referenceLabel(item: SelectionItem, document: ReferableDocument): MessageReference | null {
  const { evaluation, features } = document;
  switch (item.kind) {
    case "body": {
      const body = findBody(evaluation, item.bodyId);
      return body
        ? { key: `body:${body.id}`, label: `Body “${bodyDisplayName(body, itemsStore.getState())}”`, item }
        : null;
    }
    case "face": {
      const { bodyId, faceKey } = item;
      const body = findBody(evaluation, bodyId);
      // A missing body ends the lookup here, so a face whose body is gone gives null just like a
      // missing face.
      const face = body && findFace(body, faceKey, "exact");
      return face ? { key: `face:${bodyId}:${faceKey}`, label: `Face ${faceDisplayName(face, features)}`, item } : null;
    }
    case "edge": {
      const { bodyId, edgeKey } = item;
      const body = findBody(evaluation, bodyId);
      const edge = body && findEdge(body, edgeKey, "exact");
      return edge ? { key: `edge:${bodyId}:${edgeKey}`, label: `Edge ${edgeDisplayName(edge)}`, item } : null;
    }
    case "feature":
    case "sketchProfile":
    case "datum": {
      const feature = features.find(({ id }) => id === item.featureId);
      // The kind leads the key, so a datum and a feature on the same step stay two references,
      // while two items of one kind on that step share a key and merge into one.
      return feature ? { key: `${item.kind}:${feature.id}`, label: `Step “${feature.name}”`, item } : null;
    }
    case "worldAxis":
      return { key: `worldAxis:${item.axis}`, label: `${item.axis} axis`, item };
    case "mesh":
    case "sketchCurve":
      return null;
    // no default
  }
}

/** Each once; the first ones when there are too many. */
export function mergeReferences(...lists: readonly (readonly MessageReference[])[]): readonly MessageReference[] {
  const byKey = new Map<string, MessageReference>();
  // The first reference with a key wins and keeps its place: [a, b] merged with [b, c] gives a, b,
  // c, with the b of the first list.
  for (const reference of lists.flat()) if (!byKey.has(reference.key)) byKey.set(reference.key, reference);
  return [...byKey.values()].slice(0, MAX_REFERENCES);
}

/** The selected items that a message can name. */
export const selectionReferences = (
  selection: readonly SelectionItem[],
  document: ReferableDocument,
): readonly MessageReference[] =>
  selection.flatMap((item) => {
    const reference = referenceLabel(item, document);
    return reference ? [reference] : [];
  });

/** As the methods of the agent API take it. */
function referenceApiForm(item: SelectionItem): object {
  switch (item.kind) {
    case "body":
      return { bodyId: item.bodyId };
    case "face":
      return { bodyId: item.bodyId, key: item.faceKey };
    case "edge":
      return { bodyId: item.bodyId, key: item.edgeKey };
    case "worldAxis":
      return { kind: "world", axis: item.axis };
    case "feature":
    case "sketchProfile":
    case "datum":
    case "mesh":
    case "sketchCurve":
      return item;
    // no default
  }
}

/** What the agent reads, and what the chat shows of it. */
export function promptWithReferences(
  text: string,
  references: readonly MessageReference[],
  document: ReferableDocument,
): { readonly prompt: string; readonly display: string } {
  if (references.length === 0) return { prompt: text, display: text };
  const lines = references.map(({ item, label }) => {
    // The agent reads the current label, so a body renamed after it was attached appears under its
    // new name; the chat keeps the label from the time of attaching.
    const now = referenceLabel(item, document);
    // A body b1 named Lid gives: - Body “Lid”: {"bodyId":"b1"}
    return `- ${now ? now.label : `${label} (no longer exists)`}: ${JSON.stringify(referenceApiForm(item))}`;
  });
  const block = ["References the user selected in the app (use these ids):", ...lines].join("\n");
  const shown = references.map(({ label }) => `@ ${label}`).join("\n");
  return { prompt: `${text}\n\n${block}`, display: `${text}\n\n${shown}` };
}
