import type { BodyTransformContext } from "#foundation/model/body-transforms/body-transforms.ts";
import { bodyTransformContext } from "#foundation/model/body-transforms/transform-context.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { itemsStore } from "#store/items-store.ts";

type Model = Pick<DocumentState, "assemblyDocument" | "features" | "parameters" | "evaluation">;

/** What places the bodies of a model that need not be the shown one, such as that of an open transaction. */
export const transformContextOf = (model: Model): BodyTransformContext =>
  bodyTransformContext(model, model.evaluation.bodies, itemsStore.getState());
