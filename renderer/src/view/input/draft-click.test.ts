import { expect, it } from "vitest";

import { documentStore } from "#store/document/document-store.ts";
import { isFeatureTool, type FeatureDraft } from "#store/tools/active-tool.ts";
import { defineDraftTool, registerDraftTool } from "#store/tools/draft-tools.ts";

import type { PickTarget } from "../picking/pick-target.ts";
import { pickedItem } from "../picking/picked-item.ts";

import { clickDraft } from "./draft-click.ts";

interface ListDraft extends FeatureDraft {
  readonly taken: readonly string[];
}

registerDraftTool(
  defineDraftTool<ListDraft>({
    module: "test",
    kinds: ["list"],
    createDraft: () => ({ ok: false, reason: "" }),
    acceptPick: (draft, pick) =>
      "bodyId" in pick && !(pick.kind === "edge" || (pick.kind === "body" && pick.bodyId === "fixed"))
        ? { ...draft, taken: [...draft.taken, `${pick.kind} ${pick.bodyId}`] }
        : draft,
    toFeature: () => null,
    meta: () => ({ label: "", shortcut: "", prompt: "" }),
  }),
);

const face = (bodyId: string): PickTarget => ({ kind: "face", bodyId, faceKey: "f" });
const edge = (bodyId: string): PickTarget => ({ kind: "edge", bodyId, edgeKey: "e" });

const draft = (): FeatureDraft | null => {
  const { activeTool } = documentStore.getState();
  return isFeatureTool(activeTool) ? activeTool.draft : null;
};

it.each([
  ["takes the body in place of its face", [face("a"), face("a")], ["body a"]],
  ["means the body that was hit first, though the preview has moved it", [face("a"), null], ["body a"]],
  ["keeps the face where the body is of no use", [face("fixed"), face("fixed")], ["face fixed"]],
  ["keeps what an earlier click took", [face("a"), edge("b"), edge("b")], ["face a", "body b"]],
])("a double click %s", (_, picks, taken) => {
  documentStore.getState().beginFeatureTool({ kind: "list", taken: [] });
  for (const [index, pick] of picks.entries()) {
    const isDouble = index === picks.length - 1;
    clickDraft(draft() ?? { kind: "none" }, {
      pick,
      item: pickedItem(pick, isDouble),
      isDouble,
      ray: null,
      bodies: [],
    });
  }
  expect(draft()).toEqual({ kind: "list", taken });
});
