/*
 * Checks in a real browser that the conversation list keeps its scroll position and text selection
 * while rows are added, grow or are replaced. Real layout is needed, since the checks measure
 * rectangles and scroll offsets. `start` renders a list of fixed height and returns helpers that
 * measure it or pass it new rows; the tests then compare positions before and after an update.
 * What the browser does later, such as scroll handling and selection events, is awaited or polled.
 */
import { cleanup, render } from "@testing-library/react";
import { afterEach, beforeEach, expect, it } from "vitest";
import { page } from "vitest/browser";

import { ConversationTimeline } from "./conversation-timeline.tsx";
import type { TimelineRow } from "./row-layout.ts";

/**
 * Used for the viewport, for the box around the list and as the lower limit in `idAtTop`, which
 * must agree.
 */
const HEIGHT = 300;

beforeEach(() => page.viewport(400, HEIGHT));
afterEach(cleanup);

/** Much taller than the list takes them for. */
const lines = (id: string, count: number): TimelineRow => ({
  id,
  kind: "note",
  text: Array.from({ length: count }, (_, n) => `${id} line ${n}`).join("\n"),
  trail: id,
});
/**
 * Rows have 5 to 11 lines in turn (`a0` has 5, `a6` has 11, `a7` 5 again), so no single height
 * fits them all.
 */
const conversation = (name: string): readonly TimelineRow[] =>
  Array.from({ length: 100 }, (_, n) => lines(`${name}${n}`, 5 + (n % 7)));
/**
 * Changes the id alone; kind, text and `trail` are what the new row still has in common with the
 * old one.
 */
const stored = (row: TimelineRow): TimelineRow => ({ ...row, id: `stored-${row.id}` });

const selected = (): string => String(document.getSelection());
/** The browser tells of it later. */
const selectionChange = (): Promise<unknown> =>
  new Promise((resolve) => {
    // Call this before changing the selection, or the event may come before anyone listens.
    document.addEventListener("selectionchange", resolve, { once: true });
  });

/**
 * `pre` keeps each line of the text on its own line, so the height of a row follows from its line
 * count.
 */
const shown = (rows: readonly TimelineRow[], startAtEnd = true, endRequests = 0) => (
  <div style={{ display: "flex", flexDirection: "column", height: HEIGHT }}>
    <ConversationTimeline
      rows={rows}
      startAtEnd={startAtEnd}
      endRequests={endRequests}
      renderRow={({ text }) => <div style={{ whiteSpace: "pre" }}>{text}</div>}
    />
  </div>
);

function start(rows: readonly TimelineRow[], startAtEnd?: boolean) {
  const view = render(shown(rows, startAtEnd));
  const list = view.getByRole("log");
  const elementOf = (id: string) => list.querySelector(`[data-agent-row-id="${id}"]`);
  return {
    list,
    // Passes `startAtEnd` as true even for a list that began at its top, so the tests also show
    // that a later value does not move the reader.
    update: (next: readonly TimelineRow[], endRequests?: number) => view.rerender(shown(next, true, endRequests)),
    leftBelow: () => list.scrollHeight - list.scrollTop - list.clientHeight,
    // A row that is not drawn gives `NaN`, which equals no measured position, so the comparison
    // fails instead of passing unnoticed.
    topOf: (id: string) => Math.round(elementOf(id)?.getBoundingClientRect().top ?? Number.NaN),
    elementOf,
    async scrollTo(top: number) {
      list.scrollTop = top;
      // Waits until the list has drawn rows at the new place. Until then `idAtTop` gives "none",
      // for which there is no element, and the poll goes on.
      await expect.poll(() => elementOf(idAtTop())).toBeTruthy();
    },
    idAtTop,
  };
  /** The first row that reaches into the list. */
  function idAtTop(): string {
    // Relies on the rows standing in the document in the order in which they are seen, from top to
    // bottom.
    const drawn = [...list.querySelectorAll<HTMLElement>("[data-agent-row-id]")];
    const seen = drawn.find((row) => row.getBoundingClientRect().bottom > 0);
    return seen && seen.getBoundingClientRect().top < HEIGHT ? String(seen.dataset.agentRowId) : "none";
  }
}

it("begins at the end, stays there while the last row grows, and draws only what is near", () => {
  const rows = conversation("a");
  const view = start(rows);
  expect(view.leftBelow()).toBeLessThan(1);
  // The first round adds the row `new`; the next two let it grow under the same id.
  for (const count of [20, 40, 60]) {
    view.update([...rows, lines("new", count)]);
    expect(view.leftBelow()).toBeLessThan(1);
  }
  expect(view.list.querySelectorAll("[data-agent-row-id]").length).toBeLessThan(20);
});

it("leaves readers where they are when rows come, grow and are replaced", async () => {
  const rows = conversation("a");
  const view = start(rows, false);
  expect(view.idAtTop()).toBe("a0");
  await view.scrollTo(3000);
  const id = view.idAtTop();
  const top = view.topOf(id);
  // Thirty lines come in above the reader, so the row can keep its place on screen only if the
  // scroll offset grows by their height.
  view.update([lines("first", 30), ...rows, lines("last", 30)]);
  expect(view.topOf(id)).toBe(top);
  // As when a finished turn moves into the stored conversation.
  view.update(rows.map(stored));
  expect(view.topOf(`stored-${id}`)).toBe(top);
  // None of these rows was there before, so there is no place to keep and the list begins at its
  // top.
  view.update(conversation("other"));
  expect(view.list.scrollTop).toBe(0);
});

it("takes readers to the end when they ask for it, and keeps them there", async () => {
  const rows = conversation("a");
  const view = start(rows, false);
  await view.scrollTo(3000);
  view.update(rows, 1);
  await expect.poll(view.leftBelow).toBeLessThan(1);
  // The count of requests is still 1, so this is no new request: the list must follow the longer
  // end by itself.
  view.update([...rows, lines("answer", 30)], 1);
  expect(view.leftBelow()).toBeLessThan(1);
});

it("keeps selected text while it is drawn anew or out of sight, until the user selects something else", async () => {
  const rows = conversation("a");
  const view = start(rows, false);
  // Goes from the row to the element made by `renderRow` and on to its text node, which is what
  // the offsets below count in.
  const [from, to] = ["a1", "a2"].map((id) => view.elementOf(id)?.firstElementChild?.firstChild);
  if (!from || !to) throw new Error("No rows");
  const isSelected = selectionChange();
  // Offset 3 skips `a1 ` and offset 7 ends after `a2 line`, which gives the start and end that the
  // pattern below expects.
  document.getSelection()?.setBaseAndExtent(from, 3, to, 7);
  await isSelected;
  const text = selected();
  expect(text).toMatch(/^line 0[^]+a2 line$/);

  view.update(rows.map((row) => (row.id === "a2" ? { ...row, text: `${row.text}\nmore` } : row)));
  expect(selected()).toBe(text);
  // Far enough for `a1` to be taken out of the document, and with it the node where the selection
  // began. Scrolling back must restore the same text.
  view.list.scrollTop = 5000;
  await expect.poll(() => view.elementOf("a1")).toBeNull();
  view.list.scrollTop = 0;
  await expect.poll(selected).toBe(text);

  const isElsewhere = selectionChange();
  // A selection outside the list stands for the user moving on; the update after it must not bring
  // the old one back.
  document.getSelection()?.selectAllChildren(document.head);
  await isElsewhere;
  view.update(rows);
  expect(selected()).not.toBe(text);
});
