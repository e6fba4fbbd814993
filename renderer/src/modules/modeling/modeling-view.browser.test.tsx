/*
 * Runs the move badges and the extrude drag in a real browser view, against the real stores. Tools
 * are put straight into the document store, the view is worked by clicks or pointer events, and
 * the outcome is read back from the store. The store is shared by the tests, so the set-up before
 * each one puts the evaluation and the tool back.
 */
import { cleanup, render, screen } from "@testing-library/react";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { userEvent } from "vitest/browser";

import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";
import { faceRefAt } from "#foundation/model/evaluation/find-topology.ts";
import { DEFAULT_PREFERENCES } from "#foundation/viewing/preferences/preferences.ts";
import { installUiModules } from "#interface/ui-modules/install-ui-modules.ts";
import { ModelViewport } from "#interface/viewport/model-viewport.tsx";
import { documentStore } from "#store/document/document-store.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { boxBody } from "#test/support/view/box-body.ts";

import "#interface/theme.css";
import { modelingSlice } from "./modeling-slice.ts";
import { modelingUiModule } from "./modeling-ui-module.ts";
import type { MoveTool } from "./move/state.ts";

const { getState, setState } = documentStore;
// Slice and UI module are installed once for the whole file, before the first render.
documentStore.installStoreSlice("modeling", modelingSlice);
installUiModules([modelingUiModule]);

const TOOL: MoveTool = {
  kind: "move",
  phase: "preview",
  bodyId: "part",
  pivot: [10, 10, 10],
  delta: { dx: 0, dy: 0, dz: 0 },
  rotation: { rx: 0, ry: 0, rz: 0 },
  copy: false,
};

/**
 * The top of "part" is at z = 20 and that of "post" at z = 33.7, so an extrusion from the first
 * reaches the second at 33.7 - 20 = 13.7 mm.
 */
const evaluation = {
  ...EMPTY_EVALUATION,
  bodies: [boxBody("part", [0, 0, 0], [20, 20, 20]), boxBody("post", [30, 0, 0], [34, 20, 33.7])],
};

beforeEach(() => {
  // A moving camera would shift the screen position that the drag test measures once and then goes
  // on using.
  preferencesStore.setState({ ...DEFAULT_PREFERENCES, animateCamera: false });
  setState({
    evaluation,
    evaluationPending: false,
    activeTool: TOOL,
  });
  document.body.style.margin = "0";
  const host = document.createElement("div");
  // The host is otherwise empty and would have no height of its own for the view to fill.
  host.style.cssText = "position: relative; width: 800px; height: 560px";
  document.body.append(host);
  render(<ModelViewport />, { container: host });
});
// The spy on setPointerCapture and the open tool must not reach the next test.
afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
  setState({ activeTool: null });
  document.body.replaceChildren();
});

const badge = (name: string) => screen.findByRole("button", { name });

it("switches a move to copies, and says so", async () => {
  const copy = await badge("Copy");
  // The message soon goes again, on a busy machine before the click is reported as done.
  const [message] = await Promise.all([screen.findByRole("status", {}, { timeout: 20_000 }), userEvent.click(copy)]);
  expect(getState().activeTool).toMatchObject({ copy: true });
  expect(message.textContent).toContain("Copy on");
  // This badge is drawn only while the move makes copies, so it has to be awaited after the first
  // click.
  await userEvent.click(await badge("Link copy to history"));
  expect(getState().activeTool).toMatchObject({ copy: true, linked: false });
  // The view below has seen no click.
  expect(getState().selection).toEqual([]);
  await vi.waitFor(() => expect(screen.queryByRole("status")).toBeNull(), { timeout: 20_000 });
  // Sets the busy state directly, as a running commit would, without needing a kernel.
  setState({ activeTool: { ...TOOL, copy: true, unlinking: true } });
  await vi.waitFor(async () => expect(await badge("Copy")).toBeDisabled());
});

it("drags an extrusion up to another face", async () => {
  const profile = { kind: "face", face: faceRefAt(evaluation, "part", "+z") };
  setState({ activeTool: { kind: "extrude", phase: "preview", profile, distance: 6 } });
  const value = await badge("6 mm: Extrude distance: 6 millimeters, click to edit");
  const { left, width, bottom } = value.getBoundingClientRect();
  // The value stands a little above the arrow.
  const [x, y] = [left + width / 2, bottom + 19];
  const canvas = document.querySelector("canvas");
  if (!canvas) throw new Error("The view has no canvas");
  // Screen y grows downwards, so a larger `up` gives a smaller clientY and a pointer higher on the
  // page.
  const point = (type: string, up: number): void =>
    void canvas.dispatchEvent(
      new PointerEvent(type, {
        bubbles: true,
        pointerId: 1,
        pointerType: "mouse",
        buttons: 1,
        clientX: x,
        clientY: y - up,
      }),
    );
  // Gathers every distance on the way, since the snap holds for only part of the drag.
  const distances = new Set<unknown>();
  // Only real pointers can be captured.
  vi.spyOn(Element.prototype, "setPointerCapture").mockImplementation(() => {});
  point("pointerdown", 0);
  // Steps of 4 px from 0 to 116 pass the snap gradually, where one long jump could miss it.
  for (let up = 0; up < 120; up += 4) {
    point("pointermove", up);
    const tool = getState().activeTool;
    if (tool && "distance" in tool) distances.add(tool.distance);
  }
  point("pointerup", 120);
  expect([...distances]).toContain(13.7);
});
