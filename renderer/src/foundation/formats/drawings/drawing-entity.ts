import type { Vec2 } from "#foundation/basics/math/vec2.ts";

export const CONSTRUCTION_LAYER = "CONSTRUCTION";

interface OnLayer {
  readonly layer?: string;
}

export interface DrawingPolyline extends OnLayer {
  readonly kind: "polyline";
  readonly points: readonly Vec2[];
  /** Of the segment that starts at each point: the tangent of a quarter of its turn, 0 for a straight one. */
  readonly bulges: readonly number[];
  readonly closed: boolean;
}

export interface DrawingSpline extends OnLayer {
  readonly kind: "spline";
  readonly degree: number;
  readonly controlPoints: readonly Vec2[];
  readonly knots: readonly number[];
  /** One for each control point; null where all are 1. */
  readonly weights: readonly number[] | null;
  readonly fitPoints: readonly Vec2[];
  readonly closed: boolean;
}

export interface DrawingEllipse extends OnLayer {
  readonly kind: "ellipse";
  readonly center: Vec2;
  /** From the centre to the end of the major axis. */
  readonly major: Vec2;
  /** Minor to major. */
  readonly ratio: number;
  readonly start: number;
  readonly end: number;
}

/** Arcs and ellipses run counter-clockwise from `start` to `end`, in radians. */
export type DrawingEntity =
  | (OnLayer & { readonly kind: "line"; readonly a: Vec2; readonly b: Vec2 })
  | (OnLayer & { readonly kind: "circle"; readonly center: Vec2; readonly radius: number })
  | (OnLayer & {
      readonly kind: "arc";
      readonly center: Vec2;
      readonly radius: number;
      readonly start: number;
      readonly end: number;
    })
  | (OnLayer & { readonly kind: "point"; readonly p: Vec2 })
  | DrawingPolyline
  | DrawingSpline
  | DrawingEllipse;

/** What a file holds in its XY plane, in its own unit. */
export interface ImportedDrawing {
  readonly entities: readonly DrawingEntity[];
  /** The code of the unit, as the file has it. */
  readonly insunits: number | null;
  readonly version: string | null;
  /** How many entities were left out, by their type and the reason. */
  readonly skipped: ReadonlyMap<string, number>;
  readonly warnings: readonly string[];
}
