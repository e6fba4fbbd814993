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

const isFromFile = (feature: FeatureRecord): feature is ImportStepFeature | MeshSolidFeature =>
  feature.kind === "importStep" || feature.kind === "meshSolid";

/** The works of others that the bodies come from, each once. Reference meshes take part as bodies. */
export function bodyCredits(
  bodies: readonly Pick<ResultBody, "id" | "name" | "createdBy">[],
  { features, referenceMeshes }: BodySources,
): readonly CreditEntry[] {
  const byStep = new Map(features.filter(isFromFile).map(({ id, provenance }) => [id, provenance]));
  const byMesh = new Map(referenceMeshes.map(({ id, provenance }) => [id, provenance]));
  const credits = new Map<string, CreditEntry>();
  for (const { id, name, createdBy } of bodies) {
    const meshId = referenceMeshIdOf(id);
    const provenance: Provenance | undefined = meshId === null ? byStep.get(createdBy) : byMesh.get(meshId);
    const key = JSON.stringify(provenance);
    if (provenance && !credits.has(key)) credits.set(key, { name, provenance });
  }
  return [...credits.values()];
}
