/*
 * Checks how a click or a typed value becomes half a slot's width, in both modes and while the
 * second centre is missing. No sketch is needed.
 */
import { expect, it } from "vitest";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";

import type { SketchToolEvent } from "./sketch-tool-event.ts";
import { slotHalfWidth, slotTool } from "./slot-tool.ts";

/**
 * As an arc, the same two points mean a radius of 10 about the origin. The pointer at (0, 7) is
 * thus 7 from the centre line but 3 from the arc.
 */
const drawn = { ...slotTool.start([]), first: { pos: [0, 0] }, second: { pos: [10, 0] } } as const;

const click = (...pos: Vec2): SketchToolEvent => ({ type: "click", snap: { pos }, hit: null, raw: pos });
/**
 * The snap lies 3 from the centre line, so a result of 4 for a width of 8 shows that the typed
 * value wins.
 */
const typed = (field: string, value: number): SketchToolEvent => ({
  type: "value",
  field,
  value,
  snap: { pos: [5, 3] },
});

it.each<[what: string, SketchToolEvent, straight: number | undefined, arc: number | undefined]>([
  ["the pointer", click(6, -8), 8, undefined],
  ["the pointer", click(0, 7), 7, 3],
  ["a pointer that hardly moved", click(10, 0.04), undefined, undefined],
  ["a typed width", typed("width", 8), 4, 4],
  ["a typed width too small to see", typed("width", 0.05), undefined, undefined],
  ["another quantity", typed("length", 8), undefined, undefined],
  ["Enter", { type: "finish" }, undefined, undefined],
])("takes half the width from %s", (_what, event, straight, arc) => {
  expect(slotHalfWidth(drawn, event)).toBe(straight);
  expect(slotHalfWidth({ ...drawn, mode: "arc" }, event)).toBe(arc);
  expect(slotHalfWidth({ ...drawn, second: null }, event)).toBeUndefined();
});
