/*
 * Tests the bars in which the user answers a question about the model or looks back over a turn.
 * The text for a selection is checked directly, as a function of its input; the two bars are
 * rendered from state put into the stores. What a click or key leads to is read from spies on the
 * actions.
 */
import { cleanup, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, expect, it, vi } from "vitest";

import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { documentStore } from "#store/document/document-store.ts";
import { extrudeStep, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";

import { assistantActions } from "../../runtime/assistant-actions.ts";
import type { PickKind, TurnReview, WaitingPick } from "../../runtime/assistant-state.ts";
import { assistantStore } from "../../runtime/assistant-store.ts";

import { PickBar } from "./pick-bar.tsx";
import { pickStatus } from "./pick-status.ts";
import { ReviewBar } from "./review-bar.tsx";

afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
});

const SKETCH = sketchStep("outline", rectangle([0, 0], 10, 10));
const PLATE = extrudeStep("plate", SKETCH.id);
/**
 * Has no candidates, so by itself it asks for a selection.
 */
const pickOf = (kinds: readonly PickKind[], min: number, max: number): WaitingPick => ({
  id: "pick",
  prompt: "Which?",
  kinds,
  min,
  max,
});
const face = (faceKey: string): SelectionItem => ({ kind: "face", bodyId: "body", faceKey });
const body: SelectionItem = { kind: "body", bodyId: "body" };
const datum: SelectionItem = { kind: "datum", featureId: PLATE.id };

// Equal bounds give one number, "2", others a range, "1–3". In the fourth case five faces fit:
// three are named and two counted as "+2", the body is set apart as not used, and as 5 is more
// than 3 it isn't enough. In the last a datum counts as a step, since it names a feature.
it.each<[pick: WaitingPick, selection: readonly SelectionItem[], text: string, isEnough: boolean]>([
  [pickOf(["face"], 1, 3), [], "Select 1–3 face in the view.", false],
  [pickOf(["edge", "feature"], 2, 2), [], "Select 2 edge, step in the view.", false],
  [pickOf(["face"], 1, 3), [body, body], "Select 1–3 face in the view. (2 other selected items not used)", false],
  [
    pickOf(["face"], 1, 3),
    [..."abcde"].map(face).concat(body),
    "face, face, face +2 (1 other selected item not used) — at most 3.",
    false,
  ],
  [pickOf(["feature"], 1, 1), [datum], `Step “${PLATE.name}”`, true],
])("tells what the selection is worth for %j", (pick, selection, text, isEnough) => {
  const document = { ...documentStore.getState(), features: [SKETCH, PLATE] };
  expect(pickStatus(pick, selection, document)).toEqual({ text, isEnough });
});

it("answers with the letter that was pressed", () => {
  const respond = vi.spyOn(assistantActions, "respondPick").mockReturnValue(true);
  // One more than there are letters: index 26 gets "A" again, like index 0. The answer must
  // therefore carry the index and not the letter.
  const candidates = Array.from({ length: 27 }, (_, n) => ({
    name: `Step ${n}`,
    selection: datum,
    item: { kind: "feature", featureId: "plate", name: "" } as const,
  }));
  assistantStore.setState({ pick: { ...pickOf(["feature"], 1, 1), candidates } });
  render(<PickBar />);
  const last = screen.getByRole("button", { name: /Step 26/ });
  expect(last.textContent).toBe("AStep 26");
  fireEvent.click(last);
  expect(respond).toHaveBeenCalledWith("pick", { candidate: 26 });
});

it("steps through what is left of a turn", () => {
  const scrub = vi.spyOn(assistantActions, "scrubReview").mockReturnValue();
  // The id "deleted" is in the review but not in the document. It still counts in "3 steps added",
  // while the slider has just the two steps that are left.
  const review: TurnReview = {
    addedFeatureIds: [SKETCH.id, "deleted", PLATE.id],
    changedFeatureIds: [],
    removedFeatureCount: 1,
    newBodyIds: [],
    changedBodyIds: [],
    removedBodyIds: [],
    faces: [],
    faceCount: 1,
  };
  documentStore.setState({ features: [SKETCH, PLATE] });
  assistantStore.setState({ review, reviewUndoable: false, reviewScrub: 1 });
  render(<ReviewBar />);
  expect(screen.getByText(/3 steps added · 1 removed · 1 face$/)).toBeTruthy();
  expect(screen.getByRole<HTMLButtonElement>("button", { name: "Undo turn" }).disabled).toBe(true);
  const slider = screen.getByRole("slider", { name: "Step through the turn" });
  // Position 1 means after the first remaining step, hence the sketch's name.
  expect([slider.getAttribute("max"), slider.getAttribute("aria-valuetext")]).toEqual(["2", `After “${SKETCH.name}”`]);
  fireEvent.keyDown(slider, { key: "End" });
  fireEvent.keyDown(slider, { key: "Home" });
  // The end is reported as null and not as 2; the start, before the first of the steps, is 0.
  expect(scrub.mock.calls).toEqual([[null], [0]]);
});
