import type { CapabilityDeclaration } from "../../document/feature-kinds.ts";
import type { FeatureRecord } from "../../document/project-document.ts";
import type { FieldChecks } from "../field-checks.ts";

/** The bodies that a step works on; there need be none where one of the other lists is there. */
export function checkBodyIds(check: FieldChecks, otherLists: readonly string[]): void {
  if (otherLists.some((name) => check.has(name))) check.strList("bodyIds");
  else check.nonEmptyStrList("bodyIds");
}

/** Used by the steps whose list of that name holds something. */
export const listCapability = (kind: string, list: string, label: string): CapabilityDeclaration<FeatureRecord> => ({
  id: `${kind}.${list}`,
  label,
  usedBy: ({ [list]: items }) => Array.isArray(items) && items.length > 0,
});

/** For steps that name one body and may name more: each once, that one first. */
export const bodyIdsOf = (step: {
  readonly bodyId: string;
  readonly bodyIds?: readonly string[];
}): readonly string[] => [...new Set([step.bodyId, ...(step.bodyIds ?? [])])];

export function withBodyIds(feature: FeatureRecord, [bodyId, ...others]: readonly string[]): FeatureRecord {
  const { bodyIds: _, ...step } = feature;
  return { ...step, bodyId, ...(others.length > 0 && { bodyIds: others }) };
}
