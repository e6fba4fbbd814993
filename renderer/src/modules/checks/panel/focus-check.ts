/*
 * Turns the places a check measured into a document selection and has the camera fit it. The
 * result's id goes into the results store first; its locations are then flattened to body, face
 * and edge items, and items on bodies that the current evaluation lacks drop out.
 */
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { sendCameraCommand } from "#store/camera-channel.ts";
import type { CheckLocation } from "#store/checks/check-outcome.ts";
import type { CheckRunResult } from "#store/checks/run-checks.ts";
import { documentStore } from "#store/document/document-store.ts";

import { checkResultsStore } from "../results-store.ts";

type BodyItem = Extract<SelectionItem, { readonly kind: "body" | "face" | "edge" }>;

function checkSelectionItems({ bodyIds, faces = [], edges = [] }: CheckLocation): readonly BodyItem[] {
  // Whole bodies count only if no face or edge is named: with a single face given, `bodyIds` is
  // ignored.
  if (faces.length + edges.length === 0) return bodyIds.map((bodyId) => ({ kind: "body", bodyId }));
  return [
    ...faces.map(({ bodyId, faceKey }) => ({ kind: "face", bodyId, faceKey }) as const),
    ...edges.map(({ bodyId, edgeKey }) => ({ kind: "edge", bodyId, edgeKey }) as const),
  ];
}

/** Marks, selects and frames what the check measured. */
export function focusCheck(result: CheckRunResult | null): void {
  checkResultsStore.setState({ focusedId: result?.id ?? null });
  const state = documentStore.getState();
  const items = (result?.outcome?.locations ?? [])
    .flatMap(checkSelectionItems)
    .filter(({ bodyId }) => findBody(state.evaluation, bodyId));
  // A null result, or one with no location left, has already changed `focusedId` above but leaves
  // selection and camera alone.
  if (items.length === 0) return;
  // Several locations may name one body.
  state.setSelection([...new Map(items.map((item) => [JSON.stringify(item), item])).values()]);
  sendCameraCommand({ kind: "fitSelection" });
}
