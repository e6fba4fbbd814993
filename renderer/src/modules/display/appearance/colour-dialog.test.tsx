/*
 * Drives the colour dialog through real clicks and keys against the global document store, with a
 * scripted kernel in place of the real one. A change only shows in the dialog's bodies after the
 * kernel has finished, so the tests wait for finishAll before they look at evaluated colours. The
 * document is loaded anew before each test, while the kernel and the stores are shared by all of
 * them.
 */
import { act, cleanup, render, screen } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { afterEach, beforeEach, expect, it } from "vitest";

import { bodyOpacities } from "#foundation/model/appearance/body-appearance.ts";
import { isAppearanceStep, type SetAppearanceFeature } from "#foundation/model/feature-kinds/document/appearance.ts";
import { viewDialogStore } from "#interface/shell-ui/view-dialogs.ts";
import { documentStore } from "#store/document/document-store.ts";
import { ScriptedKernel, scriptedResult } from "#test/support/kernel/scripted-kernel.ts";

import { ColourPanel } from "./colour-dialog.tsx";

const state = () => documentStore.getState();
const kernel = new ScriptedKernel();
// The scripted result knows nothing of appearance, so the bodies are made from the test steps
// alone and then take the colour of the last appearance step that names them. Without this the
// dialog would never see its own changes.
kernel.evaluateSteps = (steps) => {
  const result = scriptedResult(steps.filter(({ kind }) => kind === "testStep"));
  const bodies = result.bodies.map((body) => {
    const painted = steps.filter(isAppearanceStep).findLast(({ bodyId }) => bodyId === body.id);
    return painted ? Object.assign(body, { color: painted.color }) : body;
  });
  return { ...result, bodies };
};
state().attachKernel(kernel);

/**
 * The act wrapper lets React render the dialog before the test goes on to look for its swatches.
 */
const open = (...bodyIds: readonly string[]): void => act(() => viewDialogStore.getState().setColourDialog(bodyIds));
const swatch = (name: string): HTMLElement => screen.getByRole("option", { name });

// Two plain steps, a and b, give the bodies that the tests address as body:a and body:b.
beforeEach(async () => {
  state().loadDocument(["a", "b"].map((id) => ({ id, name: id, kind: "testStep", suppressed: false })));
  await kernel.finishAll();
  render(<ColourPanel />);
});
afterEach(cleanup);

it("paints by a swatch, by digits and by the arrow keys, each in one step of undo", async () => {
  const user = userEvent.setup();
  open("body:a", "body:b");
  await user.click(swatch("Teal"));
  await act(() => kernel.finishAll());
  expect(swatch("Teal").getAttribute("aria-selected")).toBe("true");

  const field = screen.getByRole<HTMLInputElement>("textbox", { name: "Custom colour" });
  await user.clear(field);
  // The bodies are Teal already, so their colour doesn't change; the emptied field must still be
  // filled in again.
  await user.click(swatch("Teal"));
  expect(field.value).toBe("#2A9D8F");
  await user.clear(field);
  // Four digits are no colour and bring up the message. The backspace leaves 3a7, whose digits are
  // doubled to #33AA77, and the message goes away.
  await user.type(field, "3a7b{Enter}");
  screen.getByText("Enter a colour as #RRGGBB.");
  await user.type(field, "{Backspace}{Enter}");
  await act(() => kernel.finishAll());
  expect(state().evaluation.bodies.map(({ color }) => color)).toEqual(["#33AA77", "#33AA77"]);
  expect(screen.queryByRole("alert")).toBeNull();

  screen.getByRole("slider").focus();
  // The arrow key repeats three times before it is released, which moves the slider from 100 to
  // 97. The commit waits for the release, so one undo removes the opacity from both bodies.
  await user.keyboard("{ArrowLeft>3/}");
  expect([...bodyOpacities(state().features).values()]).toEqual([0.97, 0.97]);
  act(() => state().undo());
  expect(bodyOpacities(state().features).size).toBe(0);
});

it("keeps the palette in its place when the faces have lost their own colour", async () => {
  const signature = { surface: "plane", normal: null, centroid: [0, 0, 0], area: 1, adjacentFaces: 4 } as const;
  const face = { bodyId: "body:a", key: "top", signature };
  // The body is white and one face has a green of its own, which is what the hint counts.
  const painted: SetAppearanceFeature = {
    id: "paint",
    name: "Appearance 1",
    kind: "setAppearance",
    suppressed: false,
    bodyId: "body:a",
    color: "#FFFFFF",
    faces: [{ face, color: "#00FF00" }],
  };
  act(() => void state().commitDocumentChange([...state().features, painted]));
  await act(() => kernel.finishAll());
  open("body:a");
  const hint = screen.getByText("Also recolours 1 face that has its own colour.");
  expect(hint.style.visibility).toBe("visible");
  await userEvent.click(swatch("Teal"));
  // The same element must stay in the page and only turn invisible, so that the swatches below
  // don't move.
  expect(hint.isConnected).toBe(true);
  expect(hint.style.visibility).toBe("hidden");
});

it("says that a tool is in the way, and closes with its project", async () => {
  open("body:a");
  // While a pick session is open the document refuses the commit, and the dialog has to say why.
  act(() => state().beginPickSession("tools.extrude"));
  await userEvent.click(swatch("Black"));
  screen.getByText("Finish the running tool first.");
  act(() => state().cancel());
  act(() => void state().loadDocument([]));
  expect(screen.queryByRole("dialog")).toBeNull();
});
