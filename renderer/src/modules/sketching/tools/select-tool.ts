import type { SketchToolKind } from "./sketch-tool-kind.ts";

/** Selecting and dragging are the overlay's; the tool only stands for them. */
export interface SelectTool {
  readonly kind: "select";
}

export const selectTool: SketchToolKind<SelectTool> = {
  label: "Select",
  place: "shapes",
  start: () => ({ kind: "select" }),
  prompt: () => "",
  hint: () => "Click to select, drag to move unconstrained geometry. Esc leaves the sketch.",
};
