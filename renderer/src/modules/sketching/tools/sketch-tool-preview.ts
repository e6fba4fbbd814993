import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { mixPoints } from "#foundation/geometry/curves/bezier.ts";
import { sampleCurve } from "#foundation/geometry/curves/curve-measures.ts";
import { FULL_TURN } from "#foundation/geometry/curves/curve.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";
import { curvesAddedBy } from "#foundation/sketch-edit/shapes/added-curves.ts";
import type { SketchEdit } from "#foundation/sketch-edit/sketch-edit.ts";

/** A quantity at the pointer; typed digits go to the first one that has not been typed yet. */
export interface ValueChip {
  readonly field: string;
  readonly value: number;
  readonly at: Vec2;
  readonly typed?: boolean;
  /** Typing it makes nothing yet: the click that ends the typing does. */
  readonly awaitsClick?: boolean;
}

/** The side to which a loop of the offset tool moves. */
interface OffsetArrow {
  readonly index: number;
  readonly at: Vec2;
  readonly dir: Vec2;
}

/** What the next click would do. */
export interface SketchToolPreview {
  /** As polylines. */
  readonly curves: readonly (readonly Vec2[])[];
  readonly points: readonly Vec2[];
  /** Ids of entities. */
  readonly highlight: readonly string[];
  readonly chips: readonly ValueChip[];
  readonly arrows: readonly OffsetArrow[];
}

export const EMPTY_PREVIEW: SketchToolPreview = { curves: [], points: [], highlight: [], chips: [], arrows: [] };

/** The curves that an edit would add; nothing where the tool can't make one. */
export const previewOfEdit = (sketch: Sketch, edit: SketchEdit | undefined): SketchToolPreview =>
  edit ? { ...EMPTY_PREVIEW, curves: curvesAddedBy(sketch, edit) } : EMPTY_PREVIEW;

/** The length between two positions, shown halfway. */
export const spanChip = (field: string, from: Vec2, to: Vec2): ValueChip => ({
  field,
  value: dist2(from, to),
  at: mixPoints(from, to, 0.5),
});

/** A straight line to the pointer; its length can be typed when it has a name. */
export const rubberBand = (from: Vec2, to: Vec2, field?: string): Partial<SketchToolPreview> => ({
  curves: [[from, to]],
  points: [from, to],
  chips: field ? [spanChip(field, from, to)] : [],
});

export const circlePolyline = (c: Vec2, r: number): readonly Vec2[] =>
  sampleCurve({ kind: "arc", c, r, a0: 0, sweep: FULL_TURN });

export const closedPolyline = (corners: readonly Vec2[]): readonly Vec2[] => [...corners, ...corners.slice(0, 1)];
