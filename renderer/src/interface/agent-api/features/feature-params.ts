import type { FeatureRecord } from "#foundation/model/document/project-document.ts";

/** The fields of a step but for those that the document manages. One without a value is to be taken off the step. */
export type FeatureParams = Readonly<Record<string, unknown>>;

/** The fields on top of those that are there. */
export function withParams(feature: FeatureRecord, params: FeatureParams): FeatureRecord {
  const { id, name, suppressed, kind } = feature;
  const fields = Object.entries({ ...feature, ...params }).filter(([, value]) => value !== undefined);
  return { ...Object.fromEntries(fields), id, name, suppressed, kind };
}
