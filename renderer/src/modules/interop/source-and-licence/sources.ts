/*
 * Finds whose provenance the selection stands for, reads it and writes it back. A target is either
 * a reference mesh or an import step, and each function here that takes one branches on that kind.
 * Steps are changed by committing a new feature list, meshes through their own setter on the
 * document store.
 */
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import { isImportFeature } from "#foundation/model/provenance/body-credits.ts";
import type { Provenance } from "#foundation/model/provenance/provenance.ts";
import { referenceMeshIdOf } from "#foundation/model/reference-mesh/display-body.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { documentStore } from "#store/document/document-store.ts";
import { refusedByLease } from "#store/document/refused-by-lease.ts";

import type { ProvenanceTarget } from "../interop-store.ts";

/** The one selected mesh, or the step that brought in what is selected. */
export function selectedProvenanceTarget({ selection, evaluation, features }: DocumentState): ProvenanceTarget | null {
  const [item, another] = selection;
  if (!item || another) return null;
  if (item.kind === "mesh") return item;
  // A reference mesh can also be selected as its display body. This is tested first, since such a
  // body leads to the mesh and not to a step.
  const meshId = item.kind === "body" ? referenceMeshIdOf(item.bodyId) : null;
  if (meshId !== null) return { kind: "mesh", meshId };
  if (item.kind !== "body" && item.kind !== "feature") return null;
  // A body that is not found gives undefined, which matches no step and so ends in null.
  const featureId = item.kind === "body" ? findBody(evaluation, item.bodyId)?.createdBy : item.featureId;
  const step = features.find(({ id }) => id === featureId);
  return step && isImportFeature(step) ? { kind: "feature", featureId: step.id } : null;
}

/**
 * A target that is no longer in the document still gets a general name, with no provenance.
 */
export function sourceOf(
  target: ProvenanceTarget,
  { features, referenceMeshes }: DocumentState,
): { readonly name: string; readonly provenance?: Provenance } {
  return target.kind === "mesh"
    ? (referenceMeshes.find(({ id }) => id === target.meshId) ?? { name: "Reference mesh" })
    : (features.filter(isImportFeature).find(({ id }) => id === target.featureId) ?? { name: "Step" });
}

export const withStepProvenance = (
  features: readonly FeatureRecord[],
  featureId: string,
  provenance: Provenance | undefined,
): readonly FeatureRecord[] =>
  features.map((feature) => {
    if (feature.id !== featureId) return feature;
    // Taking the key out first means that clearing leaves a record without `provenance`, not one
    // that holds undefined.
    const { provenance: _former, ...rest } = feature;
    return provenance ? { ...rest, provenance } : rest;
  });

/** Answers false when a tool or an agent stands in the way. */
export function setSourceProvenance(target: ProvenanceTarget, provenance: Provenance | undefined): boolean {
  const state = documentStore.getState();
  if (target.kind === "feature") {
    const features = withStepProvenance(state.features, target.featureId, provenance);
    return state.commitDocumentChange(features, { keepRollback: true });
  }
  // The mesh setter's outcome is not looked at, so the lease is asked beforehand; for a step, the
  // commit itself gives the answer.
  if (refusedByLease()) return false;
  state.setReferenceMeshProvenance(target.meshId, provenance ?? null);
  return true;
}
