/*
 * Turns a downloaded catalogue part into an import feature for the document, carrying along where
 * it came from. The feature gets a name that is still free unless the caller brings one, and
 * bodiesCreatedBy finds in an evaluation which bodies a feature made.
 */
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { createImportStepFeature } from "#foundation/model/feature-kinds/document/create-import-step.ts";
import { licenceToSpdx } from "#foundation/model/provenance/licence.ts";
import type { Provenance } from "#foundation/model/provenance/provenance.ts";
import { CATALOGUE_DOMAIN } from "#interface/host/catalogue-addresses.ts";

import type { PartDownload } from "./catalogue/download.ts";

export function catalogueProvenance({ part, sha256 }: PartDownload): Provenance {
  const spdx = part.licenceKnown ? licenceToSpdx(part.licence) : undefined;
  return {
    title: part.name,
    ...(part.pageUrl !== null && { sourceUrl: part.pageUrl }),
    license: part.licence,
    ...(spdx !== undefined && { spdx }),
    origin: "file",
    catalog: CATALOGUE_DOMAIN,
    partId: part.id,
    sha256,
  };
}

function uniqueFeatureName(wanted: string, features: readonly FeatureRecord[]): string {
  const taken = new Set(features.map(({ name }) => name));
  let name = wanted;
  // With “Servo” and “Servo 2” taken, this ends at “Servo 3”.
  for (let number = 2; taken.has(name); number += 1) name = `${wanted} ${number}`;
  return name;
}

/**
 * A name that the caller passes is handed on without a test for duplicates.
 */
export function catalogueImportFeature(
  download: PartDownload,
  features: readonly FeatureRecord[],
  id: string,
  name = uniqueFeatureName(download.part.name, features),
): FeatureRecord {
  const { data, fileName } = download;
  return createImportStepFeature({ id, name, data, fileName, provenance: catalogueProvenance(download) });
}

export const bodiesCreatedBy = ({ bodies }: EvaluationResult, featureId: string) =>
  bodies.filter(({ createdBy }) => createdBy === featureId);
