import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";
import { curvesAddedBy } from "#foundation/sketch-edit/shapes/added-curves.ts";
import type { SketchEdit } from "#foundation/sketch-edit/sketch-edit.ts";

/** A quantity at the pointer; typed digits go to the first one shown. */
interface ValueChip {
  readonly field: string;
  readonly value: number;
  readonly at: Vec2;
}

/** What the next click would do. */
export interface SketchToolPreview {
  /** As polylines. */
  readonly curves: readonly (readonly Vec2[])[];
  readonly points: readonly Vec2[];
  /** Ids of entities. */
  readonly highlight: readonly string[];
  readonly chips: readonly ValueChip[];
}

export const EMPTY_PREVIEW: SketchToolPreview = { curves: [], points: [], highlight: [], chips: [] };

/** The curves that an edit would add; nothing where the tool can't make one. */
export const previewOfEdit = (sketch: Sketch, edit: SketchEdit | undefined): SketchToolPreview =>
  edit ? { ...EMPTY_PREVIEW, curves: curvesAddedBy(sketch, edit) } : EMPTY_PREVIEW;
