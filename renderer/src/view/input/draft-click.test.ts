/*
 * Checks which pick a draft ends up with after clicks go through clickDraft. Small draft tools are
 * registered for this: one writes down what it accepts and refuses some picks, another only notes
 * what it is offered. The tests put an evaluation or a running tool into the shared documentStore,
 * click, and then compare the draft or the noted picks. They cover double clicks, faces whose
 * pieces a preview has renumbered, and faces that lie beneath a sketch profile.
 */
import { expect, it } from "vitest";

import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { sketchProfileRef } from "#foundation/model/feature-kinds/profile-ref.ts";
import { frameFromNormal } from "#foundation/model/references/plane-frame.ts";
import type { Ray } from "#foundation/viewing/camera/screen-rays.ts";
import { documentStore } from "#store/document/document-store.ts";
import { isFeatureTool, type FeatureDraft } from "#store/tools/active-tool.ts";
import type { DraftPick } from "#store/tools/draft-pick.ts";
import { defineDraftTool, registerDraftTool } from "#store/tools/draft-tools.ts";
import { boxBody } from "#test/support/view/box-body.ts";
import type { PickTarget } from "#view/picking/pick-target.ts";
import { pickedItem } from "#view/picking/picked-item.ts";

import { clickDraft } from "./draft-click.ts";

interface ListDraft extends FeatureDraft {
  readonly taken: readonly string[];
}

registerDraftTool(
  defineDraftTool<ListDraft>({
    module: "test",
    kinds: ["list"],
    createDraft: () => ({ ok: false, reason: "" }),
    // Returning the same draft object is how a pick is refused, since clickDraft compares by
    // identity. Refused are edges, the body "fixed" and picks without a bodyId, such as sketch
    // profiles; the face of "fixed" is still taken.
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

// In the second row the last click hits nothing, so "body a" can only come from what the first
// click left behind for a double one. In the last row the edge is refused and leaves nothing
// behind, so the double click itself picks body b and "face a" stays.
it.each([
  ["takes the body in place of its face", [face("a"), face("a")], ["body a"]],
  ["means the body that was hit first, though the preview has moved it", [face("a"), null], ["body a"]],
  ["keeps the face where the body is of no use", [face("fixed"), face("fixed")], ["face fixed"]],
  ["keeps what an earlier click took", [face("a"), edge("b"), edge("b")], ["face a", "body b"]],
])("a double click %s", (_, picks, taken) => {
  documentStore.getState().beginFeatureTool({ kind: "list", taken: [] });
  for (const [index, pick] of picks.entries()) {
    // Only the last click of a row counts as the second half of a double click.
    const isDouble = index === picks.length - 1;
    // The draft is read again for each click, because what a double click would mean is remembered
    // under the very draft object that the click before it made.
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

/** A box whose upper and lower face have these names. */
function plate(upper: string, lower: string): ResultBody {
  // Sides other than these two keep the key that boxBody gave them.
  const names: Readonly<Record<string, string>> = { "+z": upper, "-z": lower };
  const body = boxBody("plate", [0, 0, 0], [10, 10, 2]);
  return { ...body, faces: body.faces.map((side) => Object.assign(side, { key: names[side.key] ?? side.key })) };
}

it("means the piece of a divided face that was there before the preview numbered them anew", () => {
  const picks: DraftPick[] = [];
  registerDraftTool(
    defineDraftTool<FeatureDraft>({
      module: "test",
      kinds: ["noting"],
      createDraft: () => ({ ok: false, reason: "" }),
      acceptPick(unchanged, pick) {
        picks.push(pick);
        return unchanged;
      },
      toFeature: () => null,
      meta: () => ({ label: "", shortcut: "", prompt: "" }),
    }),
  );
  // The evaluation calls the upper face "top#1", while the drawn bodies below have the two names
  // swapped, as a preview might leave them.
  documentStore.setState({ evaluation: { ...EMPTY_EVALUATION, bodies: [plate("top#1", "top")] } });
  const pick = { kind: "face", bodyId: "plate", faceKey: "top" } as const;
  const ray: Ray = { origin: [5, 5, 50], direction: [0, 0, -1] };
  clickDraft({ kind: "noting" }, { pick, item: pick, isDouble: false, ray, bodies: [plate("top", "top#1")] });
  // From z = 50 the drawn "top" is hit at z = 2, a distance of 48. In the evaluation "top#1" lies
  // at 48 and "top" at 50, so only "top#1" is within the tolerance of 0.1.
  expect(picks).toEqual([{ ...pick, faceKey: "top#1", point: [5, 5, 2], ray }]);
});

// The face is hit at a distance of 48. A sketch plane at height 2 is met at 48 too, so the face
// counts as beneath it; one at height 20 is met at 30, too far off. In the last row the draft
// already refers to the sketch, and no face is looked for.
it.each([
  ["on which a profile of no use was drawn", 2, {}, ["face plate"]],
  ["not far behind it", 20, {}, []],
  ["not in place of the profile in use", 2, { profile: sketchProfileRef("drawing", "a") }, []],
])("takes the face %s", (_, height, used, taken) => {
  const bodies = [boxBody("plate", [0, 0, 0], [10, 10, 2])];
  const sketch = { featureId: "drawing", frame: frameFromNormal([0, 0, 1], [0, 0, height]), profiles: [], curves: [] };
  // The box must be in the evaluation as well as in the click, as bodies that the evaluation
  // doesn't know are left out of the search beneath a profile.
  documentStore.setState({ evaluation: { ...EMPTY_EVALUATION, bodies, sketches: [sketch] } });
  documentStore.getState().beginFeatureTool({ kind: "list", taken: [], ...used });
  const item = { kind: "sketchProfile", featureId: "drawing", regionKey: "a" } as const;
  const ray: Ray = { origin: [5, 5, 50], direction: [0, 0, -1] };
  clickDraft(draft() ?? { kind: "none" }, { pick: item, item, isDouble: false, ray, bodies });
  expect(draft()).toEqual({ kind: "list", taken, ...used });
});
