/** A draft tool for tests: its step is whole once it has a size, and joins the body of `targetBodyId`. */
import type { FeatureDraft } from "#store/tools/active-tool.ts";
import { defineDraftTool, registerDraftTool } from "#store/tools/draft-tools.ts";

interface BoxDraft extends FeatureDraft {
  readonly kind: "testBox";
  readonly size?: number;
  readonly targetBodyId?: string;
  /** What the scripted kernel says against the step. */
  readonly fails?: string;
}

const boxTool = defineDraftTool<BoxDraft>({
  module: "test",
  kinds: ["testBox"],
  createDraft: () => ({ ok: true, draft: { kind: "testBox" } }),
  acceptPick: (draft) => draft,
  toFeature: (draft, identity) =>
    draft.size === undefined
      ? null
      : { ...draft, ...identity, suppressed: false, ...(draft.targetBodyId !== undefined && { operation: "join" }) },
  meta: () => ({ label: "Box", shortcut: "", prompt: "" }),
  namePrefix: () => "Box",
});

export const registerBoxTool = (): void => registerDraftTool(boxTool);

export const boxDraft = (fields: Omit<BoxDraft, "kind"> = {}): BoxDraft => ({ kind: "testBox", ...fields });
