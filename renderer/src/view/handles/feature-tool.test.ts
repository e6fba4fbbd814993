/*
 * Checks the way of a draft's handles to the view and of their values back into the draft. A
 * made-up draft tool with one linear, one angle and one chip handle is registered once for the
 * file. The tests then read what the tool's view returns from the real document store, or send it
 * values and look at the active draft.
 */
import { beforeEach, expect, it } from "vitest";

import { documentStore } from "#store/document/document-store.ts";
import type { FeatureDraft } from "#store/tools/active-tool.ts";
import { defineDraftTool, registerDraftTool } from "#store/tools/draft-tools.ts";
import { near } from "#test/support/values/near.ts";

import { featureViewportTool } from "./feature-tool.ts";

interface RowDraft extends FeatureDraft {
  readonly kind: "testRow";
  readonly length: number;
  readonly count: number;
  readonly angle: number;
}

registerDraftTool(
  defineDraftTool<RowDraft>({
    module: "test",
    kinds: ["testRow"],
    createDraft: () => ({ ok: false, reason: "" }),
    acceptPick: (draft) => draft,
    toFeature: () => null,
    meta: () => ({ label: "Row", shortcut: "", prompt: "" }),
    handles: ({ length, count, angle }) => [
      {
        id: "length",
        kind: "linear",
        label: "Length",
        prefix: "L",
        unit: "mm",
        value: length,
        base: [0, 0, 5],
        dir: [1, 0, 0],
        length: 2 * length,
        snap: { zero: [0, 0, 0], min: 0 },
        // A floor of 2 for free drags only, which lets the table below tell a dragged 1.3 from a
        // typed 0.1984375.
        snapTo: (value) => Math.max(value, 2),
        apply: (draft, value) => ({ ...draft, length: value }),
      },
      {
        id: "angle",
        kind: "angle",
        label: "Angle",
        unit: "deg",
        value: angle,
        center: [0, 0, 0],
        axis: [0, 0, 1],
        ref: [2, 0, 0],
        radius: 8,
        apply: (draft, value) => ({ ...draft, angle: value }),
      },
      {
        id: "count",
        kind: "chip",
        label: "Count",
        unit: "count",
        value: count,
        at: [0, 0, 0],
        apply: (draft, value) => ({ ...draft, count: value }),
      },
    ],
  }),
);

/**
 * The arrow is drawn twice as long as its value, so a length of 10 puts the tip at x = 20 and the
 * two can't be mixed up.
 */
const draft: RowDraft = { kind: "testRow", length: 10, count: 3, angle: 180 };
const view = () => featureViewportTool.view({ state: documentStore.getState(), preview: null });

// A fresh start before each case, so that no case sees the values that another has applied.
beforeEach(() => documentStore.getState().beginFeatureTool(draft));

it("shows the handles of a draft with their values", () => {
  const { handles, labels = [], typedValue } = view();
  expect(handles?.axis).toMatchObject([{ handle: "feature:length", dragDir: [1, 0, 0], value: 10 }]);
  // The draft gives only zero and min; the direction is added from the handle when the function is
  // called.
  expect(handles?.axis[0]?.snap?.()).toEqual({ zero: [0, 0, 0], min: 0, dir: [1, 0, 0] });
  expect(labels).toMatchObject([
    { key: "feature:length", prefix: "L", at: [20, 0, 5], takesTyping: true },
    // Outside the arc, in its middle.
    { key: "feature:angle", at: [expect.closeTo(0), expect.closeTo(10), 0], takesTyping: false },
    { key: "feature:count", value: 3 },
  ]);
  expect(typedValue).toEqual({ negative: true });
});

it("shows an arrow of negative length the other way, and drags it as before", () => {
  documentStore.getState().beginFeatureTool({ ...draft, length: -10 });
  const { handles, labels = [] } = view();
  // The value -10 gives a length of -20: dir flips and the length turns positive, but dragDir must
  // stay as it was.
  expect(handles?.axis).toEqual([expect.objectContaining({ dir: near([-1, 0, 0]), length: 20, dragDir: [1, 0, 0] })]);
  expect(labels[0]).toMatchObject({ at: [-20, 0, 5], pointing: near([-1, 0, 0]) });
});

// A free 12.34 mm is rounded to 12.3, and a free 1.3 is raised to 2 by snapTo. A typed length
// passes through exactly, a count becomes whole even when it isn't free, and degrees aren't
// rounded. NaN and an unknown handle change nothing.
it.each<[string, value: number, isFree: boolean, Partial<RowDraft>]>([
  ["feature:length", 12.34, true, { length: 12.3 }],
  ["feature:length", 1.3, true, { length: 2 }],
  ["feature:length", 0.198_437_5, false, { length: 0.198_437_5 }],
  ["feature:count", 2.6, false, { count: 3 }],
  ["feature:angle", 12.34, true, { angle: 12.34 }],
  ["feature:length", Number.NaN, false, {}],
  ["feature:gone", 3, false, {}],
])("gives %s the value %s", (handle, value, isFree, changed) => {
  // True even where nothing changes, because the prefix alone decides who the value belongs to.
  expect(featureViewportTool.applyHandleValue?.(handle, value, isFree)).toBe(true);
  expect(documentStore.getState().activeTool).toMatchObject({ draft: { ...draft, ...changed } });
});

it("leaves the handles of others to them", () => {
  expect(featureViewportTool.applyHandleValue?.("section", 3, false)).toBe(false);
  // Without a tool the feature prefix still claims the value, and the view is empty.
  documentStore.getState().cancel();
  expect(featureViewportTool.applyHandleValue?.("feature:length", 3, false)).toBe(true);
  expect(view()).toEqual({});
});
