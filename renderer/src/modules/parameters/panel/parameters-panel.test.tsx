/*
 * Drives the panel by typing, clicking and keys against the real document store. Tests that need a
 * rebuild to be pending attach a ScriptedKernel and let its work complete with finishAll. The
 * store outlives each test, since cleanup only unmounts what was rendered, so each test loads a
 * document before it renders.
 */
import { cleanup, render, screen } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { afterEach, beforeAll, expect, it, onTestFinished } from "vitest";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { documentStore } from "#store/document/document-store.ts";
import { setSketchSessionProbe } from "#store/document/sketch-session-probe.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { ScriptedKernel } from "#test/support/kernel/scripted-kernel.ts";

import { parametersModule } from "../parameters-module.ts";

import { ParametersPanel } from "./parameters-panel.tsx";

const wall = { id: "wall", name: "wall", unit: "mm", value: 3 } as const;

beforeAll(() => {
  registerDocumentModel();
  installModules([parametersModule]);
});
afterEach(cleanup);

/**
 * Two things that make a change be refused: an active tool, which is store state, and an open
 * sketch session, which is known through a probe.
 */
const inTheWay: Readonly<Record<string, (isOpen: boolean) => void>> = {
  "a tool": (isOpen) => documentStore.setState({ activeTool: isOpen ? { kind: "any", phase: "preview" } : null }),
  "a sketch": (isOpen) => {
    setSketchSessionProbe(() => isOpen);
    // The panel drops its message in a store subscription, so replacing the probe has to be
    // followed by something that makes the store notify.
    documentStore.getState().syncHistory();
  },
};

it.each(Object.entries(inTheWay))("forgets that %s was in the way of a change once it is gone", async (_, setOpen) => {
  documentStore.getState().loadDocument([], { parameters: [wall] });
  setOpen(true);
  // Runs even when an assertion fails. The tool or the probe would otherwise stay in place and get
  // in the way of changes in later tests.
  onTestFinished(() => setOpen(false));
  render(<ParametersPanel />);
  await userEvent.type(screen.getByLabelText("wall value or expression"), "4{Enter}");
  expect(await screen.findByText(/active tool/u)).toBeTruthy();
  setOpen(false);
  await expect.poll(() => screen.queryByText(/active tool/u)).toBeNull();
});

it("goes on showing a typed value while the kernel tries it", async () => {
  const kernel = new ScriptedKernel();
  documentStore.getState().attachKernel(kernel);
  documentStore.getState().loadDocument([], { parameters: [wall] });
  // Finishes the work that loading began, so that the finishAll below answers for the edit.
  await kernel.finishAll();
  render(<ParametersPanel />);
  const field = screen.getByLabelText<HTMLInputElement>("wall value or expression");
  await userEvent.clear(field);
  await userEvent.type(field, "4{Enter}");
  // The kernel hasn't answered yet: the store still holds 3, and the 4 in the field comes from the
  // entry's own pending text.
  expect([field.value, documentStore.getState()]).toMatchObject(["4", { parameters: [wall] }]);
  await kernel.finishAll();
  await expect.poll(() => documentStore.getState()).toMatchObject({ parameters: [{ value: 4 }] });
  expect(field.value).toBe("4");
});

it("forgets why a name was refused once the user gives up adding it", async () => {
  documentStore.getState().loadDocument([], { parameters: [wall] });
  render(<ParametersPanel />);
  await userEvent.click(screen.getByLabelText("Add parameter"));
  await userEvent.type(screen.getByLabelText("New parameter name"), "wall{Enter}");
  expect(await screen.findByText(/already exists/u)).toBeTruthy();
  await userEvent.keyboard("{Escape}");
  // Escape changes neither features nor parameters and ends no tool, so the subscription wouldn't
  // clear this message; closing the row has to do it.
  expect(screen.queryByText(/already exists/u)).toBeNull();
});

it("replaces the value that a new parameter begins with by what is typed", async () => {
  documentStore.getState().loadDocument([]);
  render(<ParametersPanel />);
  await userEvent.click(screen.getByLabelText("Add parameter"));
  const value = screen.getByLabelText<HTMLInputElement>("New parameter value");
  value.focus();
  // The initial value must be selected on focus. With a mere caret in the field, the digits would
  // be joined to the text already there.
  await userEvent.keyboard("90");
  expect(value.value).toBe("90");
});

it("adds one parameter after another by keys alone", async () => {
  const kernel = new ScriptedKernel();
  documentStore.getState().attachKernel(kernel);
  documentStore.getState().loadDocument([]);
  await kernel.finishAll();
  render(<ParametersPanel />);
  screen.getByLabelText("Add parameter").focus();
  // The first Enter presses the focused button, the name goes to the field that then has the
  // focus, and the second Enter submits it.
  await userEvent.keyboard("{Enter}width{Enter}");
  await kernel.finishAll();
  await expect.poll(() => screen.queryByLabelText("New parameter name")).toBeNull();
  // Sent to whatever has the focus once the row is gone, so it opens another row only if the focus
  // went back to the button.
  await userEvent.keyboard("{Enter}");
  expect(document.activeElement).toBe(screen.getByLabelText("New parameter name"));
});
