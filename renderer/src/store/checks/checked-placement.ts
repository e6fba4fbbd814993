/*
 * Combines the features, parameters and evaluation of a check run with the document's assembly to
 * place the checked bodies.
 */
import type { BodyTransformContext } from "#foundation/model/body-transforms/body-transforms.ts";
import { transformContextOf } from "#store/assembly/transform-context-of.ts";
import { documentStore } from "#store/document/document-store.ts";

import type { CheckRunContext } from "./check-kinds.ts";

/** What places the bodies of the model that is being checked. */
export const checkedPlacement = ({ features, evaluation, parameters }: CheckRunContext): BodyTransformContext => {
  // The run context has no assembly, so even a sweep's sample uses the store's.
  const { assemblyDocument } = documentStore.getState();
  return transformContextOf({ assemblyDocument, features, evaluation, parameters });
};
