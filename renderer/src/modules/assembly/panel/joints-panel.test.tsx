/*
 * Drives the Joints panel and the tool cards as a user would, against the real stores, and reads
 * the results from the assembly, the pose and the screen. The module and the document model are
 * installed once, and show loads an empty document before each assembly. The stores are shared by
 * all tests, so each one has to begin with show.
 */
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { afterEach, beforeAll, expect, it, vi } from "vitest";

import type { Assembly } from "#foundation/model/assembly/assembly-document.ts";
import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { commitAssembly, currentAssembly } from "#store/assembly/commit-assembly.ts";
import { currentAssemblyScene } from "#store/assembly/current-scene.ts";
import { getPose } from "#store/assembly/live-pose.ts";
import { documentStore } from "#store/document/document-store.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { setNotifier } from "#store/notices.ts";
import { assemblyOf, jointOf } from "#test/support/values/assemblies.ts";
import { near } from "#test/support/values/near.ts";

import { assemblyModule } from "../assembly-module.ts";
import { jointToolStore } from "../joint-tool-store.ts";
import { AssemblyToolCards } from "../tools/assembly-tool-cards.tsx";

import { JointsPanel } from "./joints-panel.tsx";

/**
 * Takes the place of the notifier, so that the text and tone of a refused edit can be read.
 */
const notified = vi.fn<(text: string, tone: string) => void>();

beforeAll(() => {
  registerDocumentModel();
  installModules([assemblyModule]);
  setNotifier(notified);
});
afterEach(cleanup);

/**
 * The empty document comes first, as the assembly is committed into the document that is loaded.
 * The cards are rendered too because the "Fix…" button opens one of them.
 */
function show(assembly: Assembly): void {
  documentStore.getState().loadDocument([]);
  commitAssembly(assembly);
  render(
    <>
      <JointsPanel />
      <AssemblyToolCards />
    </>,
  );
}

/**
 * Takes a pattern as well, since the name of a joint's row button goes on after the joint's own
 * name; /^jb/ finds that row and not "Delete jb".
 */
const button = (name: string | RegExp) => screen.getByRole<HTMLButtonElement>("button", { name });
const slider = (name: string) => screen.getByRole<HTMLInputElement>("slider", { name });
/**
 * Three joints named ja, jb and jc, each between "base" and a part of its own, so none hangs on
 * another.
 */
const THREE = ["a", "b", "c"].map((part) => jointOf(`j${part}`, "base", part));

it("moves the coupling by the slider of a joint that it drives", () => {
  show(assemblyOf(THREE, { couplings: [{ id: "g", name: "Gears", gears: { ja: 1, jb: -0.5 }, limits: [-100, 100] }] }));
  // jb turns by −0.5 × the drive, so 30° needs a drive of 30 / −0.5 = −60, and ja follows with 1 ×
  // −60. Only the coupling's value is stored in the pose.
  fireEvent.change(slider("jb turn"), { target: { value: "30" } });
  expect(getPose().values).toEqual({ g: -60 });
  expect(["ja turn", "jb turn", "Gears drive"].map((name) => slider(name).value)).toEqual(["-60", "30", "-60"]);
  expect(screen.getByText("ja ×1, jb ×-0.5")).toBeTruthy();
});

it("leads a slider over whole degrees up to limits that are none", () => {
  show(assemblyOf([jointOf("Hinge", "base", "a", { limits: { value: [-2.988, 41.616] } })]));
  const turn = slider("Hinge turn");
  // The lower end is −2.988 rounded down to a whole step. Counted from −2.988 itself, the steps
  // would miss 0.
  expect([turn.min, turn.step]).toEqual(["-3", "1"]);
  // The upper end is 42, the next whole degree above 41.616, so the pose has to be brought back to
  // the limit.
  fireEvent.change(turn, { target: { value: turn.max } });
  expect(getPose().values).toEqual({ Hinge: 41.616 });
});

it("leaves the field of a pose's name once the pose is saved, so that keys are shortcuts again", async () => {
  show(assemblyOf(THREE));
  fireEvent.change(slider("ja turn"), { target: { value: "30" } });
  await userEvent.type(screen.getByRole("textbox", { name: "Pose name" }), "Open{Enter}");
  expect(currentAssembly().poses).toMatchObject([{ name: "Open", values: { ja: 30 } }]);
  // With the focus back on the body, key presses no longer go into the text field.
  expect(document.activeElement).toBe(document.body);
});

it("keeps the last two joints selected, and forgets one that is deleted", async () => {
  show(assemblyOf(THREE));
  // The third click makes three selected joints, of which the oldest, ja, is dropped.
  for (const name of [/^ja/u, /^jb/u, /^jc/u]) fireEvent.click(button(name), { shiftKey: true });
  expect([jointToolStore.getState().selectedJoints, button("Couple").disabled]).toEqual([["jb", "jc"], false]);
  await userEvent.click(button("Delete jb"));
  // Only jc is left of the pair, one joint too few for a coupling.
  expect(button("Couple").disabled).toBe(true);
  expect(screen.getByRole("button", { name: "Couple", description: /Shift-click the second/u })).toBeTruthy();
});

it("deletes the joint whose row has the focus, and nothing of the view", async () => {
  show(assemblyOf(THREE));
  const deleteSelection = vi.fn<() => void>();
  // A listener on the window hears each key that bubbles up that far, so no call means that the
  // row kept the Delete key to itself.
  window.addEventListener("keydown", deleteSelection);
  await userEvent.click(button(/^jb/u));
  await userEvent.keyboard("{Delete}");
  expect(currentAssembly().joints.map(({ id }) => id)).toEqual(["ja", "jc"]);
  expect(deleteSelection).not.toHaveBeenCalled();
  window.removeEventListener("keydown", deleteSelection);
});

it("reverses an axis, and tells why a part that moves can't be grounded", async () => {
  show(assemblyOf([jointOf("Hinge", "base", "a")]));
  await userEvent.click(button("Reverse the axis"));
  expect(currentAssemblyScene().axes.axes.get("Hinge")?.direction).toEqual(near([0, 0, -1]));
  const before = currentAssembly();
  await userEvent.click(button("Ground a"));
  expect(notified).toHaveBeenLastCalledWith(expect.stringContaining('"a" moves on joint "Hinge"'), "warning");
  // Compares by identity: a refused edit must leave the very same assembly object, not an equal
  // copy.
  expect(currentAssembly()).toBe(before);
});

it("offers to fix a lost axis once the project has opened, in a card that Escape closes", async () => {
  // The axis refers to a feature that the empty document doesn't have, so it can't be resolved.
  show(assemblyOf([jointOf("Hinge", "base", "a", { axis: { kind: "sketchLine", featureId: "gone", entityId: "l" } })]));
  // A pending evaluation that is still the empty one counts as opening, and the warning with its
  // button is held back until it is over.
  act(() => documentStore.setState({ evaluationPending: true }));
  expect(screen.queryByRole("button", { name: "Fix…" })).toBeNull();
  act(() => documentStore.setState({ evaluationPending: false }));
  await userEvent.click(button("Fix…"));
  expect(screen.getByRole("status", { name: "Fix Hinge" })).toBeTruthy();
  await userEvent.keyboard("{Escape}");
  expect(screen.queryByRole("status", { name: "Fix Hinge" })).toBeNull();
});
