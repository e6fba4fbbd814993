import type { Bounds } from "#foundation/model/evaluation/visible-bounds.ts";
import type { PickTable } from "#view/picking/pick-table.ts";
import type { PickBatch } from "#view/render/frame.ts";

/** What can be hit of one part of the scene. */
export interface PickPart {
  readonly batches: readonly PickBatch[];
  readonly table: PickTable;
}

/** Picks that can be left out while their boxes lie outside the view. */
export interface PlacedPicks extends PickPart {
  readonly boxes: readonly Bounds[];
}
