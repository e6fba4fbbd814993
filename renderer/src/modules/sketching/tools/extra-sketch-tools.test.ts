/*
 * Checks how the extra tools are told apart, started and recognised as begun. The states are made
 * by createExtraSketchTool and, where a click would be needed, filled in by hand.
 */
import { expect, it } from "vitest";

import { toggleId } from "#foundation/basics/values/toggle-item.ts";
import { EMPTY_SKETCH } from "#foundation/model/sketch/sketch.ts";
import { offsetToolFromSelection } from "#foundation/sketch-edit/offset/offset-loops.ts";

import {
  createExtraSketchTool,
  extraToolHasPendingInput,
  isExtraSketchTool,
  type ExtraSketchTool,
} from "./extra-sketch-tools.ts";

const place = { pos: [0, 0] } as const;

it("tells its tools from the others", () => {
  expect(isExtraSketchTool(createExtraSketchTool("project"))).toBe(true);
  expect(isExtraSketchTool(offsetToolFromSelection(EMPTY_SKETCH, []))).toBe(false);
});

// Each row sets what its tool takes as a beginning; mirror and pattern get it from the selection
// alone, and text has two ways to begin. A new tool of the same kind, without a selection, must
// not count as begun.
it.each<ExtraSketchTool>([
  { ...createExtraSketchTool("spline"), points: [place] },
  { ...createExtraSketchTool("slot"), first: place },
  { ...createExtraSketchTool("ellipse"), center: place },
  createExtraSketchTool("mirror", ["l1"]),
  createExtraSketchTool("pattern", ["l1"]),
  { ...createExtraSketchTool("corner"), pointId: "p1" },
  { ...createExtraSketchTool("text"), anchor: place },
  { ...createExtraSketchTool("text"), editing: "t1" },
])("knows a $kind that is begun from a new one", (begun) => {
  expect(extraToolHasPendingInput(begun)).toBe(true);
  expect(extraToolHasPendingInput(createExtraSketchTool(begun.kind))).toBe(false);
});

it("goes straight on with what is selected", () => {
  expect(createExtraSketchTool("mirror", ["l1"]).step).toBe("axis");
  expect(createExtraSketchTool("pattern", ["l1"]).step).toBe("place");
  expect(createExtraSketchTool("pattern").step).toBe("geometry");
});

// The second l1 removes the first, which leaves l2 and l3 in order of picking.
it("takes a second click on an item back", () => {
  expect(["l1", "l2", "l1", "l3"].reduce(toggleId, [])).toEqual(["l2", "l3"]);
});
