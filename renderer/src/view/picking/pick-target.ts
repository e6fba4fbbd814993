import type { SelectionItemOf } from "#foundation/model/selection/selection-item.ts";

/** The index of X, Y or Z. */
export type AxisIndex = 0 | 1 | 2;

/** What the pointer can hit in the view; a body where the section plane cuts it open. */
export type PickTarget =
  | SelectionItemOf<"worldAxis" | "body" | "face" | "edge" | "sketchProfile" | "sketchCurve" | "datum">
  /** A straight curve of a sketch, for tools that take an axis. */
  | { readonly kind: "sketchLine"; readonly featureId: string; readonly entityId: string }
  | { readonly kind: "extrudeHandle" }
  | { readonly kind: "moveHandle"; readonly axis: AxisIndex }
  /** Moves within the plane that this axis stands on. */
  | { readonly kind: "moveTile"; readonly plane: AxisIndex }
  | { readonly kind: "toolHandle"; readonly handle: string };
