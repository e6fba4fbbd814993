/*
 * Drives the labels of the viewport with key presses and clicks in a browser, and checks what
 * arrives in the shared stores. A made-up tool with two handles lets a typed number be read
 * straight from its draft. Each test starts from a newly rendered viewport over one box of 20
 * millimetres. Tool, section and preferences are put back around the tests, since the stores
 * outlive them.
 */
import { cleanup, render, screen } from "@testing-library/react";
import { StrictMode } from "react";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { userEvent } from "vitest/browser";

import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";
import { DEFAULT_PREFERENCES } from "#foundation/viewing/preferences/preferences.ts";
import { documentStore } from "#store/document/document-store.ts";
import { setPickSessionFinisher } from "#store/picking/pick-session-finisher.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import type { FeatureDraft } from "#store/tools/active-tool.ts";
import { defineDraftTool, registerDraftTool } from "#store/tools/draft-tools.ts";
import { boxBody } from "#test/support/view/box-body.ts";
import { clearSnapTarget, showSnapTarget } from "#view/snapping/published-snap.ts";

import "../../theme.css";

import { ModelViewport } from "../model-viewport.tsx";

const { getState, setState } = documentStore;

interface PegDraft extends FeatureDraft {
  readonly kind: "testPeg";
  readonly height: number;
  readonly width: number;
}

registerDraftTool(
  defineDraftTool<PegDraft>({
    module: "test",
    kinds: ["testPeg"],
    // Never gives a draft: the tests hand one to beginFeatureTool themselves.
    createDraft: () => ({ ok: false, reason: "" }),
    acceptPick: (draft) => draft,
    toFeature: () => null,
    meta: () => ({ label: "Peg", shortcut: "", prompt: "" }),
    // The height comes first, so it gets a number typed while no label has the focus; the width
    // gets one once Tab has led to it.
    handles: ({ height, width }) => [
      {
        id: "height",
        kind: "linear",
        label: "Height",
        unit: "mm",
        value: height,
        base: [0, 0, 0],
        dir: [0, 0, 1],
        length: 10,
        apply: (draft, value) => ({ ...draft, height: value }),
      },
      {
        id: "width",
        kind: "chip",
        label: "Width",
        unit: "mm",
        value: width,
        at: [20, 0, 0],
        apply: (draft, value) => ({ ...draft, width: value }),
      },
    ],
  }),
);

beforeEach(() => {
  // Also undoes what a test has changed, such as snapHints.
  preferencesStore.setState({ ...DEFAULT_PREFERENCES, animateCamera: false, renderQuality: "standard" });
  setState({
    evaluation: { ...EMPTY_EVALUATION, bodies: [boxBody("part", [0, 0, 0], [20, 20, 20])] },
    evaluationPending: false,
  });
  const host = document.createElement("div");
  // Labels are placed in pixels of the view, so its size is fixed here and does not hang on the
  // browser's window.
  host.style.cssText = "position: relative; width: 600px; height: 400px";
  document.body.append(host);
  render(
    <StrictMode>
      <ModelViewport />
    </StrictMode>,
    { container: host },
  );
});
afterEach(() => {
  // A tool or section left on would show its labels in the next test. Unmounting comes before the
  // body is emptied, while the nodes that React removes are still in place.
  getState().cancel();
  getState().setSectionEnabled(false);
  cleanup();
  document.body.replaceChildren();
});

const chip = (name: RegExp) => screen.findByRole("button", { name });
const hint = (): Element | null => document.querySelector("[data-snap-kind]");
const sectionOffset = (): number => getState().viewState.sectionOffset;

it("takes values that are typed at the model", async () => {
  getState().setSectionEnabled(true);
  await userEvent.click(await chip(/Section offset: 10 millimeters/u));
  const field = screen.getByRole("textbox", { name: "Section offset" });
  expect(field).toHaveFocus();
  // The value as it was is selected, so that typing replaces it.
  await userEvent.keyboard("1/2 in{Enter}");
  // Half an inch is 0.5 × 25.4 = 12.7 millimetres: a typed unit wins over the one that is shown.
  expect(sectionOffset()).toBe(12.7);
  await userEvent.click(await chip(/Section offset: 12.7/u));
  // Enter on an untouched field must leave the value as it is.
  await userEvent.keyboard("{Enter}");
  expect(sectionOffset()).toBe(12.7);
  await userEvent.click(await chip(/Section offset: 12.7/u));
  // Escape drops the 7; waiting for the chip shows that the field has closed.
  await userEvent.keyboard("7{Escape}");
  await chip(/Section offset: 12.7/u);
  expect(sectionOffset()).toBe(12.7);
  await userEvent.click(await chip(/Section offset: 12.7/u));
  await userEvent.keyboard("12.345{Enter}");
  // The typed 12.345 arrives as 12.3, to a tenth of a millimetre.
  expect(sectionOffset()).toBe(12.3);
});

it("gives digits to the running tool, wherever the focus is", async () => {
  getState().beginFeatureTool({ kind: "testPeg", height: 10, width: 4 });
  await chip(/Height: 10/u);
  // Nothing is clicked first: the handler on the window opens the field with the 1 already in it.
  // The next keys must add to that 1; if they replaced it, the height would end as 2.5 and not
  // 12.5.
  await userEvent.keyboard("1");
  expect(screen.getByRole("textbox", { name: "Height" })).toHaveValue("1");
  expect(getState().activeTool?.phase).toBe("numericEditing");
  await userEvent.keyboard("2.5{Enter}");
  expect(getState().activeTool).toMatchObject({ draft: { height: 12.5 } });
  expect(getState().activeTool?.phase).not.toBe("numericEditing");
  // A field never outlives its tool.
  await userEvent.keyboard("3");
  getState().cancel();
  await vi.waitFor(() => expect(screen.queryByRole("textbox")).toBeNull());
  // The new tool has the same labels, so a field that was merely hidden, with its key still
  // remembered, would come back here in place of the chip.
  getState().beginFeatureTool({ kind: "testPeg", height: 10, width: 4 });
  await chip(/Height: 10/u);
});

it("goes on to the size when digits follow the picked edges", async () => {
  // The peg replaces the session while the key is being handled, so the 7 must land in a label
  // that did not exist when it was pressed.
  setPickSessionFinisher((state) => {
    state.cancel();
    state.beginFeatureTool({ kind: "testPeg", height: 10, width: 4 });
  });
  // Selected before the session begins, the edge counts as its pick, which makes the session ready
  // for a size.
  getState().setSelection([{ kind: "edge", bodyId: "part", edgeKey: "+x|+z" }]);
  getState().beginPickSession("tools.filletChamfer");
  await userEvent.keyboard("7.5{Enter}");
  expect(getState().activeTool).toMatchObject({ draft: { height: 7.5 } });
  getState().cancel();
  // Without a pick the session is not ready, so the 7 must leave it running.
  getState().setSelection([]);
  getState().beginPickSession("tools.filletChamfer");
  await userEvent.keyboard("7");
  expect(getState().activeTool).toMatchObject({ commandId: "tools.filletChamfer" });
});

it("gives digits to the value that Tab has led to", async () => {
  getState().beginFeatureTool({ kind: "testPeg", height: 10, width: 4 });
  await chip(/Height: 10/u);
  // Tab takes over the 12 and moves the focus to the width. The 5 has to follow the focus, or it
  // would go to the height as the first label.
  await userEvent.keyboard("12{Tab}");
  expect(await chip(/Width: 4/u)).toHaveFocus();
  await userEvent.keyboard("5{Enter}");
  expect(getState().activeTool).toMatchObject({ draft: { height: 12, width: 5 } });
});

it("outlines the face that a drag snaps to, and marks points", async () => {
  const ref = { bodyId: "part", faceKey: "+z" };
  showSnapTarget({ value: 20, kind: "face", label: "Flush with face", ref, anchor: [10, 10, 20] }, [0, 0, 20]);
  // Four separate strokes, one for each edge of the square face. There is no match until the
  // outline is drawn, hence the wait.
  await vi.waitFor(() => expect(hint()?.querySelector("path")?.getAttribute("d")?.match(/M/gu)).toHaveLength(4));
  expect(hint()?.querySelector("circle")).toBeNull();
  expect(screen.getByText("Flush with face")).toBeVisible();
  expect(["label", "value", "ref"].map((name) => hint()?.getAttribute(`data-snap-${name}`))).toEqual([
    "Flush with face",
    "20",
    "+z",
  ]);
  // Turning the hints off takes away the words but not the mark.
  preferencesStore.getState().setPreference("snapHints", false);
  showSnapTarget({ value: 20, kind: "vertex", label: "To vertex", anchor: [20, 20, 20] }, [0, 0, 20]);
  // The circle has to be awaited first: before the new target is drawn, its text would be missing
  // anyway.
  await vi.waitFor(() => expect(hint()?.querySelector("circle")).not.toBeNull());
  expect(screen.queryByText("To vertex")).toBeNull();
  clearSnapTarget();
  await vi.waitFor(() => expect(hint()).toBeNull());
});
