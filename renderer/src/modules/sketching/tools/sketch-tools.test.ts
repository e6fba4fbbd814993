/*
 * Checks against the real tools when one counts as begun, and where a tool starts if something is
 * already selected.
 */
import { expect, it } from "vitest";

import { toggleId } from "#foundation/basics/values/toggle-item.ts";

import { createSketchTool, toolHasPendingInput, type SketchTool } from "./sketch-tools.ts";

const place = { pos: [0, 0] } as const;

it.each<SketchTool>([
  { ...createSketchTool("spline"), points: [place] },
  { ...createSketchTool("slot"), first: place },
  { ...createSketchTool("ellipse"), center: place },
  createSketchTool("mirror", ["l1"]),
  createSketchTool("pattern", ["l1"]),
  { ...createSketchTool("corner"), pointId: "p1" },
  { ...createSketchTool("text"), anchor: place },
  { ...createSketchTool("text"), editing: "t1" },
])("knows a $kind that is begun from a new one", (begun) => {
  // What differs from a new tool is one filled field or a selection, so the pending input has to
  // come from that and not from the kind.
  expect(toolHasPendingInput(begun)).toBe(true);
  expect(toolHasPendingInput(createSketchTool(begun.kind))).toBe(false);
});

it("goes straight on with what is selected", () => {
  expect(createSketchTool("mirror", ["l1"]).step).toBe("axis");
  expect(createSketchTool("pattern", ["l1"]).step).toBe("place");
  expect(createSketchTool("pattern").step).toBe("geometry");
});

it("takes a second click on an item back", () => {
  // The second l1 removes the first, so l2 moves to the front before l3 is appended.
  expect(["l1", "l2", "l1", "l3"].reduce(toggleId, [])).toEqual(["l2", "l3"]);
});
