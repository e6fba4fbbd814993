/*
 * Looks up a step by its id and throws instead of answering undefined.
 */
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";

import { ApiError } from "../errors/api-error.ts";

export function findFeature(features: readonly FeatureRecord[], id: string): FeatureRecord {
  const feature = features.find((candidate) => candidate.id === id);
  if (feature) return feature;
  // The error lists every step, so the client can correct its id without another call.
  throw new ApiError("notFound", `No feature "${id}"`, {
    hint: "features.list returns the history with ids.",
    details: { candidates: features.map(({ id: known, name, kind }) => ({ id: known, name, kind })) },
  });
}
