/*
 * Checks, with a kernel whose evaluations finish on demand, that "Show hidden items" in the Items
 * panel also reaches a body whose step is suppressed at that moment.
 */
import { act, render, screen } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { expect, it } from "vitest";

import { ItemsPanel } from "#interface/shell-ui/items/items-panel.tsx";
import { documentStore } from "#store/document/document-store.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { ScriptedKernel } from "#test/support/kernel/scripted-kernel.ts";
import { extrudeStep } from "#test/support/kernel/solid-steps.ts";

import { displayModule } from "../display-module.ts";

it("shows the hidden items that a suppressed step has taken away for now, too", async () => {
  installModules([displayModule]);
  const state = documentStore.getState;
  const kernel = new ScriptedKernel();
  // Waits for the kernel inside `act`, so that the new bodies are in the store and a rendered
  // panel has caught up before the test goes on.
  const suppress = (suppressed: boolean) =>
    act(async () => {
      state().setSuppressed("b", suppressed);
      await kernel.finishAll();
    });
  state().attachKernel(kernel);
  state().loadDocument([extrudeStep("a", "s"), extrudeStep("b", "s")]);
  await kernel.finishAll();
  state().hideBodies(["body:a", "body:b"]);
  await suppress(true);
  // With its step suppressed, b has no body and is missing from the list, although it was hidden
  // too.
  expect(state().hiddenBodyIds).toEqual(["body:a"]);

  render(<ItemsPanel />);
  await userEvent.click(screen.getByRole("button", { name: "Items panel options" }));
  await userEvent.click(screen.getByRole("menuitem", { name: "Show hidden items" }));
  // Comes after the click on purpose: b has to return visible, not with its former hidden mark.
  await suppress(false);
  expect(state()).toMatchObject({ evaluation: { bodies: [{ id: "body:a" }, { id: "body:b" }] }, hiddenBodyIds: [] });
});
