import { defineDraftTool } from "#store/tools/draft-tools.ts";

import { acceptThreadPick, createThreadDraft, threadFeature, type ThreadDraft } from "./draft.ts";
import { threadHandles } from "./handles.ts";
import { threadBadges, threadMeta } from "./options.ts";
import { threadHelix } from "./thread-lines.ts";

export const threadDraftTool = defineDraftTool<ThreadDraft>({
  module: "maker",
  kinds: ["thread"],
  createDraft: (_kind, source) => createThreadDraft(source),
  acceptPick: acceptThreadPick,
  toFeature: threadFeature,
  meta: threadMeta,
  badges: threadBadges,
  handles: threadHandles,
  guides(draft, evaluation) {
    const points = threadHelix(draft, evaluation);
    return { lines: points.slice(1).map((point, index) => [points[index] ?? point, point]), planes: [] };
  },
  modifiedBodyIds: ({ face }) => [face.bodyId],
});
