import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { expressionReferences } from "#foundation/model/parameters/usages.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { parameterValues } from "#store/document/parameter-values.ts";

/** The document that a change builds on. Its lists are compared by identity, since every change replaces them. */
export type DocumentBase = Pick<DocumentState, "features" | "parameters">;

export const documentBase = ({ features, parameters }: DocumentState): DocumentBase => ({ features, parameters });

/** Whether the new steps would undo what others did meanwhile, or hold numbers that their formulas no longer give. */
export function isOutdated(base: DocumentBase, now: DocumentBase, features: readonly FeatureRecord[]): boolean {
  if (now.features !== base.features) return true;
  if (now.parameters === base.parameters) return false;
  const former = parameterValues(base.parameters);
  const current = parameterValues(now.parameters);
  const known = new Set(base.features);
  const changed = features.filter((feature) => !known.has(feature));
  return [...former].some(
    ([name, value]) => current.get(name) !== value && expressionReferences(changed, name).length > 0,
  );
}
