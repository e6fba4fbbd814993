/*
 * Decides whether the selection points at a body that can be recognised, and gives a reason to
 * show when it doesn't. The body must be found in the current evaluation, come from an import or a
 * converted mesh, and not be rebuilt yet.
 */
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import type { DocumentState } from "#store/document/document-state.ts";

import { onlyOf } from "./geometry/groups.ts";
import { distinct } from "./geometry/numbers.ts";

/**
 * A suppressed step doesn't count, which is why suppressing it makes the body available again.
 */
export function alreadyRebuiltReason(features: readonly FeatureRecord[], bodyId: string): string | undefined {
  const step = features.find(
    (feature) => feature.kind === "replaceBody" && !feature.suppressed && feature["bodyId"] === bodyId,
  );
  return (
    step &&
    `This body is already rebuilt ("${step.name}"): edit its steps in the History, or suppress that step to recognise the imported geometry again.`
  );
}

/** The one imported body that the selection stands for. */
export function recognitionTarget({
  selection,
  evaluation,
  features,
}: DocumentState): { readonly bodyId: string } | { readonly reason: string } {
  // Faces and edges stand for their body, so two faces and an edge of one body still give a single
  // id. Other kinds of item map to undefined.
  const bodyId = onlyOf(
    distinct(
      selection.map((item) =>
        item.kind === "body" || item.kind === "face" || item.kind === "edge" ? item.bodyId : undefined,
      ),
    ),
  );
  const body = evaluation && bodyId !== undefined ? findBody(evaluation, bodyId) : undefined;
  // Without a body this looks for an undefined id and finds no origin, so the test below covers
  // both cases.
  const origin = features.find(({ id }) => id === body?.createdBy)?.kind;
  if (!body || (origin !== "importStep" && origin !== "meshSolid")) {
    return { reason: "Select one imported body (a STEP or IGES import, or a mesh converted to a solid)." };
  }
  const reason = alreadyRebuiltReason(features, body.id);
  return reason ? { reason } : { bodyId: body.id };
}
