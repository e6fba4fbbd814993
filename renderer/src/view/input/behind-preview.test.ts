/*
 * Sends a click straight down through a previewed knob onto the plate below it, first with a draft
 * that awaits its place and then with one that has a plane. A minimal draft tool is registered
 * before the test runs, since the draft's kind must be known for that question to be answered.
 */
import { expect, it } from "vitest";

import { documentStore } from "#store/document/document-store.ts";
import { AT_ORIGIN, awaitsPlace, type DraftOnPlane } from "#store/tools/draft-on-plane.ts";
import { defineDraftTool, registerDraftTool } from "#store/tools/draft-tools.ts";
import { boxBody } from "#test/support/view/box-body.ts";

import { faceBehindPreview } from "./behind-preview.ts";

registerDraftTool(
  defineDraftTool<DraftOnPlane>({
    module: "test",
    kinds: ["knob"],
    createDraft: () => ({ ok: false, reason: "" }),
    acceptPick: (draft) => draft,
    toFeature: () => null,
    meta: () => ({ label: "", shortcut: "", prompt: "" }),
    awaitsPlace,
  }),
);

it("takes the plate behind a new part until that stands somewhere", () => {
  const [plate, knob] = [boxBody("plate", [-50, -50, 0], [50, 50, 5]), boxBody("knob", [-10, -10, 0], [10, 10, 20])];
  const { evaluation, ...state } = documentStore.getState();
  // Only the plate is in the evaluation, though both bodies are visible; that difference marks the
  // knob as a preview.
  const click = {
    state: { ...state, evaluation: { ...evaluation, bodies: [plate] } },
    // At x 1, y 2 the ray meets the knob's top at z 20 before the plate's at z 5.
    ray: () => ({ origin: [1, 2, 100], direction: [0, 0, -1] }) as const,
    visibleBodies: () => [knob, plate],
  };
  const draft = { kind: "knob", operation: "new", ...AT_ORIGIN } as const;
  expect(faceBehindPreview(draft, click)).toEqual({ kind: "face", bodyId: "plate", faceKey: "+z" });
  const placed = { ...draft, plane: { kind: "construction", featureId: "plane", frame: undefined } };
  expect(faceBehindPreview(placed, click)).toBeNull();
});
