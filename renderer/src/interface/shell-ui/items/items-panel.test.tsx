/*
 * Exercises the items panel through its DOM together with the document, items and UI stores. The
 * tests start from four bodies, a to d, in no folder, and look at the rendered tree, at store
 * state or at single elements. The stores outlive a render, so the document and the folder data
 * are reset before each test, while cleanup only unmounts the panel.
 */
import { act, cleanup, createEvent, fireEvent, render, screen } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { afterEach, beforeEach, expect, it, vi } from "vitest";

import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";
import { EMPTY_ITEMS_META } from "#foundation/model/items/items-meta.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { watchFocusOrigin } from "#interface/kit/key-for-control.ts";
import { documentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";
import { setNotifier } from "#store/notices.ts";
import { boxBody } from "#test/support/view/box-body.ts";
import { registerViewportTool } from "#view/extensions/viewport-tools.ts";

import { uiStore } from "../ui-store.ts";

import { ItemsPanel } from "./items-panel.tsx";

/**
 * Kept as getters and called at each use, so that a check sees the state after the latest action.
 */
const state = documentStore.getState;
const items = itemsStore.getState;
const row = (name: string): HTMLElement => screen.getByText(name);
/** A dot for each level, a star when it is selected. */
const tree = (): string =>
  screen
    .queryAllByRole("treeitem")
    .map((item) => {
      // aria-level starts at 1, so a row at the top gets no dot and a row in one folder gets one.
      const dots = ".".repeat(Number(item.getAttribute("aria-level")) - 1);
      return `${dots}${item.querySelector(".kor-row-name")?.textContent}${item.matches("[aria-selected=true]") ? "*" : ""}`;
    })
    .join(" ");

/**
 * The event gets a plain object with just types and getData, the two members that the drop path
 * reads, so a test can drop any text, even broken JSON.
 */
function drop(target: HTMLElement, text: string): void {
  const value = { types: ["application/x-orvk-items"], getData: () => text };
  fireEvent(target, Object.defineProperty(createEvent.drop(target), "dataTransfer", { value }));
}

beforeEach(() => {
  state().loadDocument([]);
  items().setItemsMeta(EMPTY_ITEMS_META);
  const bodies = ["a", "b", "c", "d"].map((id) => boxBody(id, [0, 0, 0], [1, 1, 1], { name: id }));
  // Set by hand after the load, so the panel has bodies to list although the document has no
  // features.
  documentStore.setState({ evaluation: { ...EMPTY_EVALUATION, bodies } });
});
afterEach(cleanup);

it("leaves Enter to the tool that a row was clicked for", async () => {
  const watching = new AbortController();
  watchFocusOrigin(watching.signal);
  render(<ItemsPanel />);
  act(() => state().beginPickSession("tools.split"));
  await userEvent.click(row("a"));
  // The first Enter follows a click and must not act on row a again. ArrowDown then moves the
  // focus by key, so the second Enter does pick, and the first set ends with a and b.
  await userEvent.keyboard("{Enter}{ArrowDown}{Enter}");
  expect(state().activeTool).toMatchObject({ picks: [[{ bodyId: "a" }, { bodyId: "b" }], []] });
  act(() => state().cancel());
  watching.abort();
});

it("selects, files, renames and hides by keys alone", async () => {
  render(<ItemsPanel />);
  act(() => screen.getByRole("treeitem", { name: "a" }).focus());
  // F2 renames a to Lid, ArrowDown and Enter select b, and ArrowDown with Shift+Enter stretches
  // the range to c. The new folder therefore takes b and c.
  await userEvent.keyboard("{F2}Lid{Enter}{ArrowDown}{Enter}{ArrowDown}{Shift>}{Enter}{/Shift}");
  await userEvent.click(screen.getByRole("button", { name: "New folder" }));
  await userEvent.keyboard("Feet{Enter}");
  expect(tree()).toBe("Feet .b* .c* Lid d");
  await userEvent.keyboard("{Tab}{Tab}{Enter}");
  expect(state().hiddenBodyIds).toEqual(["b", "c"]);
  await userEvent.click(row("Feet"));
  // The click folds Feet, so Ctrl+A reaches only the shown rows Lid and d. ArrowRight unfolds it
  // again and shows b and c unselected.
  await userEvent.keyboard("{Control>}a{/Control}{ArrowRight}");
  expect(tree()).toBe("Feet .b .c Lid* d*");
  // A selected face marks no row, not even that of its body d.
  act(() => state().select({ kind: "face", bodyId: "d", faceKey: "top" }));
  expect(tree()).not.toContain("*");
});

it("keeps the row first from which a range was drawn upwards", () => {
  render(<ItemsPanel />);
  fireEvent.click(row("c"));
  fireEvent.click(row("a"), { shiftKey: true });
  // The clicked row a lies above the anchor c, so the range a, b, c is reversed to keep c first.
  expect(state().selection).toMatchObject([{ bodyId: "c" }, { bodyId: "b" }, { bodyId: "a" }]);
});

it("files what is dropped, but nothing foreign and no folder into itself", () => {
  const notice = vi.fn();
  setNotifier(notice);
  const outer = items().createFolder({ name: "Outer" });
  items().createFolder({ name: "Inner", parentId: outer });
  render(<ItemsPanel />);
  // Broken JSON and JSON that is no array file nothing; of the last text only a and b are known.
  // With Inner inside Outer that makes three keys with a parent.
  for (const text of ["{", '"body:c"', '["body:a", "body:b", "body:alien", 7]']) drop(row("Inner"), text);
  expect(Object.keys(items().parent)).toHaveLength(3);
  // Row a lies in Inner by now, but an item row names no folder for a drop, so b goes back to the
  // top.
  drop(row("a"), '["body:b"]');
  // Inner lies within Outer, so this move is refused and gives the one notice.
  drop(row("Inner"), `["folder:${outer}"]`);
  expect(tree()).toBe("Outer .Inner ..a b c d");
  expect(notice.mock.calls).toEqual([["A folder cannot be moved into itself.", "warning"]]);
});

it("opens the way to a row that is asked for, once", async () => {
  const folder = items().createFolder({ name: "Shut", keys: ["body:c"] });
  items().toggleCollapsed(folder, true);
  // Asked for before the panel is mounted and while the folder is shut: the name field must still
  // open on the first render.
  uiStore.getState().renameInItems("body:c");
  const first = render(<ItemsPanel />);
  await userEvent.keyboard("Base{Enter}");
  await userEvent.click(screen.getByRole("radio", { name: "Sketches" }));
  screen.getByText("No sketches in this project");
  // The Sketches filter hides the body, so revealing it has to lift the filter too.
  act(() => uiStore.getState().revealInItems("body:c"));
  expect(document.querySelector("[data-flashing]")?.getAttribute("aria-label")).toBe("Base");
  first.unmount();
  render(<ItemsPanel />);
  // A request is used up once served, so a fresh mount neither opens the field nor flashes the row
  // again.
  expect(document.querySelector("input, [data-flashing]")).toBeNull();
});

it("hands clicked rows to a tool that takes them, and else selects them", async () => {
  // Takes only a: the click on b is offered, refused and becomes a selection, while a goes to the
  // tool and leaves b selected. Hence two calls.
  const pickItem = vi.fn((item: SelectionItem) => item.kind === "body" && item.bodyId === "a");
  registerViewportTool({ kinds: ["taker"], view: () => ({}), pickItem });
  documentStore.setState({ activeTool: { kind: "taker", phase: "preview" } });
  render(<ItemsPanel />);
  await userEvent.click(row("b"));
  await userEvent.click(row("a"));
  expect([tree(), pickItem.mock.calls.length]).toEqual(["a b* c d", 2]);
});

it("gives the contents of a folder to a command that is collecting bodies", async () => {
  items().createFolder({ name: "Copies", keys: ["body:b", "body:c", "body:d"] });
  render(<ItemsPanel />);
  act(() => state().beginPickSession("tools.subtract"));
  await userEvent.click(row("a"));
  await userEvent.click(row("c"));
  await userEvent.click(screen.getByRole("button", { name: "Folder options" }));
  await userEvent.click(screen.getByRole("menuitem", { name: "Select contents" }));
  // The click on a fills the first set and c opens the second. The contents b, c, d then add only
  // b and d, so c keeps its first place and is not doubled.
  const bodies = ["c", "b", "d"].map((bodyId) => ({ kind: "body", bodyId }));
  expect(state().activeTool).toMatchObject({ picks: [[{ bodyId: "a" }], bodies] });
  act(() => state().cancel());
});
