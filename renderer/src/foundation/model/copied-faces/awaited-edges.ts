import type { FeatureRecord } from "../document/project-document.ts";

import { entryOf, identityOf, isReference } from "./entries.ts";
import type { StepParts } from "./part-names.ts";

/** The edges of copies for which other fillets and chamfers waited before the edit: an edge has only one of these. */
export function edgesAwaitedByOthers(
  step: FeatureRecord,
  former: readonly FeatureRecord[],
  steps: StepParts,
): ReadonlySet<string> {
  if (!Array.isArray(step["edges"])) return new Set();
  const others = former.filter(({ id, edges }) => id !== step.id && Array.isArray(edges));
  const awaited = others
    .flatMap(({ edges }) => (Array.isArray(edges) ? edges.filter(isReference) : []))
    .filter(({ signature }) => signature.awaited !== undefined);
  return new Set(awaited.flatMap((edge) => entryOf(edge, steps) ?? []).map(identityOf));
}
