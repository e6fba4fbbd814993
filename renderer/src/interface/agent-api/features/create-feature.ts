/*
 * Builds a complete step record from what a client gives. The parameters are translated first,
 * since the reference check and the defaults both work on the translated ones. They are then laid
 * over the defaults, and the whole is validated before it is returned.
 */
import { checkProfileAndBodyRefs } from "./check-profile-and-body-refs.ts";
import { defaultFeatureParams } from "./feature-defaults.ts";
import { withParams, type FeatureParams } from "./feature-params.ts";
import { translateParams, type TranslatedFeature, type TranslationScope } from "./translate-params.ts";
import { validateStored } from "./validate-stored.ts";

interface NewFeature extends TranslationScope {
  readonly id: string;
  readonly name: string;
  readonly kind: string;
  readonly params: FeatureParams;
}

/** Makes a step that is to come last. Its sketch, if it is one, is not solved yet. */
export function createFeatureFromParams({ id, name, kind, params, ...scope }: NewFeature): TranslatedFeature {
  const translated = translateParams(kind, params, scope);
  checkProfileAndBodyRefs(translated.params, scope);
  // Defaults come after `kind` in the spread but before the client's parameters, which replace
  // them.
  const base = { id, name, suppressed: false, kind, ...defaultFeatureParams(kind, translated.params) };
  return { feature: validateStored(withParams(base, translated.params)), shapes: translated.shapes };
}
