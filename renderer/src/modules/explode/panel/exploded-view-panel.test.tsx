/*
 * Drives the exploded view panel and its dock as a user would, and checks the result in the
 * stores. The document is set up once and the tests share it, so they depend on their order: the
 * second expects the steps as the first left them, with Cap in front at distance 0. Unmounting
 * after each test clears the screen but not the stores.
 */
import { act, cleanup, render, screen, within } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { afterEach, beforeAll, expect, it, vi } from "vitest";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";
import { documentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { boxModel } from "#test/support/values/explode-model.ts";
import { explodeStepOf } from "#test/support/values/explode-steps.ts";

import { ExplodeDock } from "../dock/explode-dock.tsx";
import { currentExplodeViews, replaceExplodeView } from "../edits/commit-views.ts";
import { openExplodePanel, removeExplodeStep } from "../edits/view-actions.ts";
import { explodeModule } from "../explode-module.ts";
import { explodeUiStore } from "../explode-ui-store.ts";
import {
  explodePlaybackStore,
  selectExplodeView,
  setAutoExplode,
  setExplodePosition,
} from "../playback/playback-store.ts";

import { ExplodedViewPanel } from "./exploded-view-panel.tsx";

/**
 * "gone" names no box of the model, and [0, 0, 5] is not of length 1. Both are there to show that
 * the panel copes with such steps.
 */
const steps = [
  explodeStepOf(["a", "b", "c", "gone"], { name: "Four", direction: [0, 0, 5] }),
  explodeStepOf("c", { name: "Cap", direction: [1, 1, 0], distance: 7.26 }),
];

beforeAll(() => {
  registerDocumentModel();
  installModules([explodeModule]);
  const model = boxModel(
    {
      a: [
        [0, 0, 0],
        [9, 9, 9],
      ],
      b: [
        [0, 0, 9],
        [9, 9, 12],
      ],
      c: [
        [0, 0, 12],
        [9, 9, 15],
      ],
    },
    {
      explodeViews: [
        { id: "v", name: "Apart", steps },
        { id: "w", name: "", steps: [] },
      ],
    },
  );
  // Follows the registration above, so the document arrives with its model and the explode module
  // in place.
  documentStore.setState({
    assemblyDocument: model.assemblyDocument,
    evaluation: { ...EMPTY_EVALUATION, bodies: model.bodies },
  });
  itemsStore.getState().setItemsMeta(model.items);
});

afterEach(cleanup);

it("lists the steps as they are, edits them, and leaves the spread alone", async () => {
  const user = userEvent.setup();
  openExplodePanel();
  render(<ExplodedViewPanel />);
  const panel = within(screen.getByRole("region", { name: "Exploded View" }));
  // Two parts are named and the rest counted, the missing one included. The distance of 7.26 below
  // is shown with one decimal.
  panel.getByText("a, b +2 · Up (+Z) · 20 mm");
  panel.getByText("c · [1, 1, 0] · 7.3 mm");

  // The last step in sight gets its fields below the panel's edge.
  const scroll = vi.spyOn(HTMLElement.prototype, "scrollIntoView");
  await user.click(panel.getByRole("button", { name: "Show step 2: Cap" }));
  expect(explodePlaybackStore.getState()).toMatchObject({ selectedStep: 1, position: 2 });
  const direction = panel.getByRole("combobox", { name: "Direction of Cap" });
  // `contexts` holds the element each call was made on: there must be exactly one call, on an
  // element around the new fields.
  expect(scroll.mock.contexts).toEqual([expect.toSatisfy((shown: HTMLElement) => shown.contains(direction))]);
  const distance = panel.getByRole("textbox", { name: "Distance of Cap" });
  await user.clear(distance);
  await user.type(distance, "-4{Enter}");
  await user.click(panel.getByRole("button", { name: "Move Cap earlier" }));
  // The distance of -4 ended up as 0, and Cap now comes before Four.
  expect(currentExplodeViews()[0]?.steps).toMatchObject([{ name: "Cap", distance: 0 }, { name: "Four" }]);

  const spread = panel.getByRole("textbox", { name: "Automatic spread" });
  await user.clear(spread);
  await user.type(spread, "150{Enter}");
  // An entry of 150 percent is held at the full amount of 1.
  expect(currentExplodeViews()[0]?.auto).toEqual({ amount: 1 });
  // With a spread set, positions 0 to 1 belong to it and the steps follow: 1.5 is halfway through
  // the first step, which is Cap.
  act(() => setExplodePosition(1.5));
  const running = panel.getByRole("button", { name: "Show step 1: Cap" }).closest("[data-active]");
  expect(running?.getAttribute("data-step")).toBe("lift-c");

  // The slider takes the view away; the panel must not bring it back.
  act(() => setAutoExplode(0.4));
  // The edits above were made with a view shown, and a panel that selected one again would undo
  // the slider's choice.
  expect(explodePlaybackStore.getState()).toMatchObject({ viewId: null, autoAmount: 0.4 });
  panel.getByText("No steps yet");
  expect(panel.getByRole("combobox", { name: "Exploded view" }).textContent).toBe("—");
});

it("shows distances in the user's unit, and what a generation had to say while its order holds", () => {
  preferencesStore.getState().setPreference("units", "in");
  selectExplodeView("v");
  const [view] = currentExplodeViews();
  if (!view) throw new Error("No view");
  // The notes keep the view they were made for, and are shown while its id and the order of its
  // components still match.
  explodeUiStore.setState({ notes: { texts: ["Cap has no free way out"], view } });
  render(<ExplodedViewPanel />);
  expect(screen.getByRole("button", { name: "Show step 1: Cap" }).textContent).toContain("0 in");
  // Four has a distance of 20 mm, and 20 / 25.4 is 0.787.
  expect(screen.getByRole("button", { name: "Show step 2: Four" }).textContent).toContain("0.787 in");
  screen.getByText("Cap has no free way out");
  // Removing a step changes the order, which hides the note. Undo restores the order, and the note
  // returns without being set again.
  act(() => removeExplodeStep(0));
  expect(screen.queryByText("Cap has no free way out")).toBeNull();
  act(() => documentStore.getState().undo());
  screen.getByText("Cap has no free way out");
});

it("leaves nothing to undo when steps are generated that are there already", () => {
  const { assemblyDocument } = documentStore.getState();
  // A clone has the same content but is another object, so a comparison by identity would take it
  // for a change.
  for (const view of currentExplodeViews()) replaceExplodeView(structuredClone(view));
  // `toBe` asks for the very same document object, which a needless commit would have replaced.
  expect(documentStore.getState().assemblyDocument).toBe(assemblyDocument);
});

it("shows the first view once the shown one is gone", async () => {
  selectExplodeView("w");
  render(<ExplodedViewPanel />);
  await userEvent.click(screen.getByRole("button", { name: "Delete this exploded view" }));
  // Position 3 is the end of this view: one for its spread and two for its steps.
  expect(explodePlaybackStore.getState()).toMatchObject({ viewId: "v", position: 3 });
});

it("leaves the shown view alone when the slider beside it is closed", async () => {
  selectExplodeView("v");
  explodeUiStore.setState({ sliderOpen: true });
  render(<ExplodeDock />);
  const close = screen.getByRole("button", { name: /^Close Explode/u });
  await userEvent.click(close);
  // Closing the slider takes the dock's button off the screen, but the view that was selected
  // stays selected.
  expect(explodePlaybackStore.getState().viewId).toBe("v");
  expect(close.isConnected).toBe(false);
});
