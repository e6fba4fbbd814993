import { isRecord } from "#foundation/basics/values/value-tests.ts";

/** The construction planes and axes that a draft refers to anywhere in it, in the order met. */
export function constructionFeatureIds(value: unknown): readonly string[] {
  if (Array.isArray(value)) return value.flatMap(constructionFeatureIds);
  if (!isRecord(value)) return [];
  const own = value.kind === "construction" && typeof value.featureId === "string" ? [value.featureId] : [];
  return [...own, ...Object.values(value).flatMap(constructionFeatureIds)];
}
