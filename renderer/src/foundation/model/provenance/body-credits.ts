import type { FeatureRecord } from "../document/project-document.ts";
import type { ResultBody } from "../evaluation/result-body.ts";
import type { ImportStepFeature, MeshSolidFeature } from "../feature-kinds/document/imports.ts";
import { referenceMeshIdOf } from "../reference-mesh/display-body.ts";
import type { ReferenceMesh } from "../reference-mesh/reference-mesh.ts";

import type { CreditEntry } from "./credits.ts";
import type { Provenance } from "./provenance.ts";

/** What bodies were made from. */
export interface BodySources {
  readonly features: readonly FeatureRecord[];
  readonly referenceMeshes: readonly ReferenceMesh[];
}

/** The steps that can say where their bodies came from. */
export const isImportFeature = (feature: FeatureRecord): feature is ImportStepFeature | MeshSolidFeature =>
  feature.kind === "importStep" || feature.kind === "meshSolid";

type MadeBody = Pick<ResultBody, "id" | "name" | "createdBy">;

/** Each body with the work of another that it comes from, if any. Reference meshes take part as bodies. */
export function withProvenance<Body extends MadeBody>(
  bodies: readonly Body[],
  { features, referenceMeshes }: BodySources,
): readonly (Body & { readonly provenance: Provenance | undefined })[] {
  const byStep = new Map(features.filter(isImportFeature).map(({ id, provenance }) => [id, provenance]));
  const byMesh = new Map(referenceMeshes.map(({ id, provenance }) => [id, provenance]));
  return bodies.map((body) => {
    const meshId = referenceMeshIdOf(body.id);
    return { ...body, provenance: meshId === null ? byStep.get(body.createdBy) : byMesh.get(meshId) };
  });
}

/** The works of others that the bodies come from, each once. */
export function bodyCredits(bodies: readonly MadeBody[], sources: BodySources): readonly CreditEntry[] {
  const credits = new Map<string, CreditEntry>();
  for (const { name, provenance } of withProvenance(bodies, sources)) {
    const key = JSON.stringify(provenance);
    if (provenance && !credits.has(key)) credits.set(key, { name, provenance });
  }
  return [...credits.values()];
}
