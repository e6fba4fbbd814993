import type { FeatureKindDefinition } from "../document/feature-kinds.ts";

/** Every kind of History step, module by module; a new kind is a new file and one line here. */
export const ALL_FEATURE_KINDS: readonly FeatureKindDefinition[] = [];
