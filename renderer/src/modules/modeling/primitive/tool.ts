/*
 * Joins the pieces of the primitive tool into one definition: how a draft is created, how it takes
 * picks, how it becomes a feature, and which badges and handles it shows. The state lives in the
 * draft that is handed from one to the next.
 */
import { PRIMITIVE_SHAPE_LABELS } from "#foundation/model/feature-kinds/modeling/primitive.ts";
import { awaitsPlace } from "#store/tools/draft-on-plane.ts";
import { operationTargets } from "#store/tools/draft-operation.ts";
import { defineDraftTool } from "#store/tools/draft-tools.ts";

import { acceptPrimitivePick, createPrimitiveDraft, primitiveFeature, type PrimitiveDraft } from "./draft.ts";
import { primitiveHandles } from "./handles.ts";
import { primitiveBadges, primitiveMeta } from "./options.ts";

export const primitiveTool = defineDraftTool<PrimitiveDraft>({
  module: "modeling",
  kinds: ["primitive"],
  // Does not refuse to start, whatever is selected; the shape begins as a box and is changed by
  // its badge.
  createDraft: (_kind, source) => ({ ok: true, draft: createPrimitiveDraft("box", source) }),
  acceptPick: acceptPrimitivePick,
  toFeature: primitiveFeature,
  meta: primitiveMeta,
  badges: primitiveBadges,
  handles: primitiveHandles,
  modifiedBodyIds: operationTargets,
  awaitsPlace,
  namePrefix: ({ shape }) => PRIMITIVE_SHAPE_LABELS[shape],
});
