import type { BodyTransformContext } from "#foundation/model/body-transforms/body-transforms.ts";
import { bodyTransformContext } from "#foundation/model/body-transforms/transform-context.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { itemsStore } from "#store/items-store.ts";

/** The document's assembly on a model that need not be the shown one, such as that of an open transaction. */
export const contextOfModel = (
  { assemblyDocument, parameters }: DocumentState,
  { features, evaluation }: Pick<DocumentState, "features" | "evaluation">,
): BodyTransformContext =>
  bodyTransformContext(
    { assemblyDocument, parameters, features, evaluation },
    evaluation.bodies,
    itemsStore.getState(),
  );
