import { expressionReferences } from "#foundation/model/parameters/usages.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { parameterValues } from "#store/document/parameter-values.ts";

/** The document that a change builds on. Its lists are compared by identity, since every change replaces them. */
export type DocumentBase = Pick<DocumentState, "features" | "parameters" | "assemblyDocument">;

/** The steps as they are to be, and the assembly when it changes along with them. */
export interface DocumentChange {
  readonly features: DocumentBase["features"];
  readonly assemblyDocument?: DocumentBase["assemblyDocument"] | undefined;
}

export const documentBase = ({ features, parameters, assemblyDocument }: DocumentState): DocumentBase => ({
  features,
  parameters,
  assemblyDocument,
});

/** Whether a change would undo what others did meanwhile, or hold numbers that their formulas no longer give. */
export function isOutdated(
  base: DocumentBase,
  now: DocumentBase,
  { features, assemblyDocument }: DocumentChange,
): boolean {
  if (now.features !== base.features) return true;
  if (assemblyDocument && now.assemblyDocument !== base.assemblyDocument) return true;
  if (now.parameters === base.parameters) return false;
  const former = parameterValues(base.parameters);
  const current = parameterValues(now.parameters);
  const known = new Set(base.features);
  const changed = features.filter((feature) => !known.has(feature));
  return [...former].some(
    ([name, value]) => current.get(name) !== value && expressionReferences(changed, name).length > 0,
  );
}
