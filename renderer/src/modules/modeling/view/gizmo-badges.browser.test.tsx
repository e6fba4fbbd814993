/*
 * Checks in a browser that the badges of the move gizmo change the active tool and leave the
 * selection alone. The store slice and the UI are installed once; before each test the shared
 * store gets one box body and a move tool in its preview phase, and the viewport is rendered into
 * a host of fixed size. The test clicks the badges and reads the outcome back from that store.
 */
import { cleanup, render, screen } from "@testing-library/react";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { userEvent } from "vitest/browser";

import { EMPTY_EVALUATION } from "#foundation/evaluation/evaluation-result.ts";
import { DEFAULT_PREFERENCES } from "#foundation/preferences/preferences.ts";
import { ModelViewport } from "#interface/viewport/model-viewport.tsx";
import { documentStore } from "#store/document/document-store.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { boxBody } from "#test/box-body.ts";

import "#interface/theme.css";
import { modelingSlice } from "../modeling-slice.ts";
import { installModelingUi } from "../modeling-ui-module.ts";
import type { MoveTool } from "../tools/move-tool.ts";

const { getState, setState } = documentStore;
documentStore.installStoreSlice("modeling", modelingSlice);
installModelingUi();

/**
 * The pivot is the centre of the 20 mm box that goes into the evaluation below.
 */
const TOOL: MoveTool = {
  kind: "move",
  phase: "preview",
  bodyId: "part",
  pivot: [10, 10, 10],
  delta: { dx: 0, dy: 0, dz: 0 },
  rotation: { rx: 0, ry: 0, rz: 0 },
  copy: false,
};

beforeEach(() => {
  // Keeps camera animation from moving the view while the badges are clicked.
  preferencesStore.setState({ ...DEFAULT_PREFERENCES, animateCamera: false });
  setState({
    evaluation: { ...EMPTY_EVALUATION, bodies: [boxBody("part", [0, 0, 0], [20, 20, 20])] },
    evaluationPending: false,
    activeTool: TOOL,
  });
  document.body.style.margin = "0";
  // An empty div has no height of its own, so the viewport is given a fixed area to fill.
  const host = document.createElement("div");
  host.style.cssText = "position: relative; width: 800px; height: 560px";
  document.body.append(host);
  render(<ModelViewport />, { container: host });
});
afterEach(() => {
  cleanup();
  // The store outlives a test, so the tool is cleared by hand.
  setState({ activeTool: null });
  document.body.replaceChildren();
});

/**
 * Waits for the button to appear, so it can be used right after a change of state.
 */
const badge = (name: string) => screen.findByRole("button", { name });

it("switches a move to copies, and says so", async () => {
  await userEvent.click(await badge("Copy"));
  expect(getState().activeTool).toMatchObject({ copy: true });
  expect(screen.getByRole("status")).toHaveTextContent("Copy on");
  await userEvent.click(await badge("Link copy to history"));
  expect(getState().activeTool).toMatchObject({ copy: true, linked: false });
  // The view below has seen no click.
  expect(getState().selection).toEqual([]);
  // The message has to go by itself, with no further click, within 3 seconds.
  await vi.waitFor(() => expect(screen.queryByRole("status")).toBeNull(), { timeout: 3000 });
  // The tool is set directly here: with `unlinking` on, the badge must stay visible but take no
  // clicks.
  setState({ activeTool: { ...TOOL, copy: true, unlinking: true } });
  await vi.waitFor(async () => expect(await badge("Copy")).toBeDisabled());
});
