import type { FeatureRecord } from "#foundation/model/document/project-document.ts";

import { withParams, type FeatureParams } from "./feature-params.ts";
import { translateParams, type TranslatedFeature, type TranslationScope } from "./translate-params.ts";
import { validateStored } from "./validate-stored.ts";

export interface FeatureEdit extends TranslationScope {
  readonly existing: FeatureRecord;
  /** Each takes the place of the step's own; the others stay. */
  readonly params: FeatureParams;
}

/** The step with other parameters. Its sketch, if it is one, is not solved yet. */
export function editFeatureFromParams({ existing, params, ...scope }: FeatureEdit): TranslatedFeature {
  const translated = translateParams(existing.kind, params, scope, existing);
  return { feature: validateStored(withParams(existing, translated.params)), shapes: translated.shapes };
}
