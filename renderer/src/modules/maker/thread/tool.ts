/*
 * Registers the thread tool by joining the draft's functions with the badges, prompt, handles and
 * guide lines built from that draft.
 */
import { defineDraftTool } from "#store/tools/draft-tools.ts";

import { acceptThreadPick, createThreadDraft, threadFeature, type ThreadDraft } from "./draft.ts";
import { threadHandles } from "./handles.ts";
import { threadBadges, threadMeta } from "./options.ts";
import { threadGuideLines } from "./thread-lines.ts";

export const threadDraftTool = defineDraftTool<ThreadDraft>({
  module: "maker",
  kinds: ["thread"],
  createDraft: (_kind, source) => createThreadDraft(source),
  acceptPick: acceptThreadPick,
  toFeature: threadFeature,
  meta: threadMeta,
  badges: threadBadges,
  handles: threadHandles,
  // The guides run along the thread's crest, not just off the face as the cosmetic lines do.
  guides: (draft, evaluation) => ({ lines: threadGuideLines(draft, evaluation), planes: [] }),
  modifiedBodyIds: ({ face }) => [face.bodyId],
});
