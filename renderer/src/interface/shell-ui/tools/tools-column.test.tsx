/*
 * Exercises the tools column together with the active tool's card, both fed by the real stores.
 * Tests put a selection or tool into the document store inside act, then press buttons and compare
 * the texts of all buttons in their order on the page. Commands, tools and pick plans go into
 * module-wide registries, so what one test registers is still there for those after it.
 */
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { Profiler } from "react";
import { afterEach, beforeEach, expect, it, vi } from "vitest";

import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";
import { registerCommands } from "#store/commands/command-registry.ts";
import type { Command } from "#store/commands/command.ts";
import { documentStore } from "#store/document/document-store.ts";
import { registerPickPlan } from "#store/picking/pick-plans.ts";
import { registerTool } from "#store/tools/tool-registry.ts";

import { useChrome } from "../frame/use-chrome.ts";
import { uiStore } from "../ui-store.ts";

import { ActiveToolCard } from "./active-tool-card.tsx";
import { ToolsColumn } from "./tools-column.tsx";

const command = (id: string, label: string): Command => ({
  id,
  label,
  group: "tools",
  // Each test command is enabled only with a selection, yet it is listed in its group without one.
  availability: ({ selection }) => ({ enabled: selection.length > 0 }),
  run: () => {},
});
registerCommands(
  1,
  [command("transform.delete", "Delete"), command("a", "A"), command("b", "B"), command("c", "C")],
  "test",
);

const body = { kind: "body", bodyId: "one" } as const;
/**
 * The profiler calls this at each commit of the tree, which is how a test can tell that nothing
 * was rendered.
 */
const onRender = vi.fn<() => void>();
const Column = () => <ToolsColumn chrome={useChrome()} />;
/**
 * Card buttons would be included as well, but the column comes first in the tree, so index 0 is
 * the column's first button.
 */
const shown = () => screen.getAllByRole("button").map((button) => button.textContent);

// The stores outlive a test, so selection and tool are reset before each render.
beforeEach(() => {
  uiStore.getState().setHomeOpen(false);
  documentStore.setState({ selection: [], activeTool: null });
  render(
    <Profiler id="column" onRender={onRender}>
      <Column />
      <ActiveToolCard />
    </Profiler>,
  );
});
afterEach(cleanup);

it("puts what doesn't fit under More, deleting first, and doesn't render with the pointer", async () => {
  // Nothing has a height here, so the column has its least number of rows.
  vi.spyOn(HTMLElement.prototype, "offsetHeight", "get").mockReturnValue(36);
  // No room is clamped up to 3 rows. Four commands don't fit, so 2 are shown and "More" takes the
  // third row.
  act(() => documentStore.setState({ selection: [body] }));
  expect(shown()).toEqual(["Deselect all", "A", "B", "More"]);
  // Forgets the renders caused by the selection, so that only the hover is judged.
  onRender.mockClear();
  act(() => documentStore.getState().setHover(body));
  expect(onRender).not.toHaveBeenCalled();
  await userEvent.click(screen.getByText("More"));
  // The first "More" is now the heading that leads back. Delete was registered first but is last
  // among the commands for a selection.
  expect(shown()).toEqual(["More", "C", "Delete"]);
  await userEvent.click(screen.getByText("C"));
  expect([documentStore.getState().recentCommandIds[0], shown()[0]]).toEqual(["c", "Deselect all"]);
});

it("leaves a group with Escape, and when something was selected meanwhile", async () => {
  await userEvent.click(screen.getByText("Tools"));
  // A group keeps the order of registration, unlike the list for a selection.
  expect(shown()).toEqual(["Tools", "Delete", "A", "B", "C"]);
  await userEvent.keyboard("{Escape}");
  expect(shown()).toEqual(["Tools"]);
  await userEvent.click(screen.getByText("Tools"));
  act(() => documentStore.setState({ selection: [body] }));
  // Clearing the selection shows the groups, not the list that was open before, so selecting must
  // have closed that list for good and not just hidden it.
  act(() => documentStore.getState().clearSelection());
  expect(shown()).toEqual(["Tools"]);
});

it("takes a double click for one on the button that its first half has replaced", () => {
  fireEvent.click(screen.getByText("Tools"), { detail: 1 });
  // The detail of a click is its count within a series. The heading has taken the group button's
  // place and bears the same text, so the second half of a double click lands on it and must not
  // lead back.
  fireEvent.click(screen.getByText("Tools"), { detail: 2 });
  // Five buttons are the heading and the four commands: the list is still open.
  expect(shown()).toHaveLength(5);
  fireEvent.click(screen.getByText("Tools"), { detail: 1 });
  expect(shown()).toEqual(["Tools"]);
});

it("doesn't finish a tool at the double click that starts it", () => {
  // The mock stands for a commit that leads straight to a tool of another kind, whose button reads
  // "Done" instead of "Next".
  const commit = vi.spyOn(documentStore.getState(), "commit").mockImplementation(() => {
    documentStore.setState({ activeTool: { kind: "bend", phase: "preview" } });
  });
  const picking = {
    kind: "pick",
    phase: "collectingReferences",
    commandId: "",
    step: 0,
    picks: [],
    problem: null,
  } as const;
  act(() => documentStore.setState({ activeTool: picking }));
  fireEvent.click(screen.getByText("Next"), { detail: 1 });
  fireEvent.click(screen.getByText("Done"), { detail: 2 });
  // The second click hits "Done" as part of the same double click, so it must not commit again.
  expect(commit).toHaveBeenCalledTimes(1);
  commit.mockRestore();
});

it.each([
  ["none", null],
  ["the last valid preview", EMPTY_EVALUATION],
])("says beside an error that the view shows %s", (_, previewEvaluation) => {
  const failed = { kind: "bend", phase: "preview", previewError: "Too thick", previewEvaluation } as const;
  act(() => documentStore.setState({ activeTool: failed }));
  screen.getByText("Too thick");
  // The error shows in both cases; the added line depends on whether there is an evaluation.
  expect(screen.queryAllByText("Showing the last valid preview.")).toHaveLength(previewEvaluation ? 1 : 0);
});

it("warns of what the running tool would make", () => {
  const provisional = { id: "preview", name: "Bend", kind: "bend", suppressed: false };
  registerTool({ kind: "bend", module: "test", provisional: () => provisional, commit: () => {} });
  // Warnings are keyed by feature id. Only "preview" matches the provisional feature's id, so
  // "Old" belongs to something else and must not appear.
  const previewEvaluation = { ...EMPTY_EVALUATION, warnings: { preview: "Cuts nothing", other: "Old" } };
  const tool = { kind: "bend", phase: "preview", previewEvaluation } as const;
  act(() => documentStore.setState({ activeTool: { ...tool, previewError: null } }));
  // getByRole throws if there are several notes, so this also proves that just one warning is
  // shown.
  expect(screen.getByRole("note").textContent).toBe("Cuts nothing");
  // The last valid preview is no longer what the tool would make.
  act(() => documentStore.setState({ activeTool: { ...tool, previewError: "Too thick" } }));
  expect(screen.queryByRole("note")).toBeNull();
});

// Removing a pick from an earlier step has to make that step current again, which shows in both
// the commit label and the prompt.
it("goes back to the step of a pick that is removed", async () => {
  const step = { min: 1, max: 2, accept: () => null };
  registerPickPlan("join", {
    label: "Join",
    steps: [
      { ...step, role: "Target", prompt: "Pick the target." },
      { ...step, role: "Others", prompt: "Pick others." },
    ],
  });
  act(() =>
    documentStore.setState({
      activeTool: {
        kind: "pick",
        phase: "collectingReferences",
        commandId: "join",
        step: 1,
        picks: [[body], []],
        problem: null,
      },
    }),
  );
  // Step 1 is the last of two, hence "Start".
  expect(shown()[0]).toBe("Start");
  // The chip reads "body", the word used when the picked body isn't found in the evaluation.
  await userEvent.click(screen.getByRole("button", { name: "Remove body from Target" }));
  expect(shown()[0]).toBe("Next");
  screen.getByText("Pick the target.");
});
