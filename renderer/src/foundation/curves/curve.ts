import type { Vec2 } from "../math/vec2.ts";

export interface LineCurve {
  readonly kind: "line";
  readonly a: Vec2;
  readonly b: Vec2;
}

/** Starts at angle `a0` and turns by `sweep`, positive counter-clockwise; both in radians. */
export interface ArcCurve {
  readonly kind: "arc";
  readonly c: Vec2;
  readonly r: number;
  readonly a0: number;
  readonly sweep: number;
}

/** `rot` turns its own x axis; `a0` and `sweep` are eccentric angles. */
export interface EllipseCurve {
  readonly kind: "ellipse";
  readonly c: Vec2;
  readonly rx: number;
  readonly ry: number;
  readonly rot: number;
  readonly a0: number;
  readonly sweep: number;
}

/** The control points of one Bezier piece: 2 make it straight, 3 quadratic, 4 cubic. */
export type BezierSegment = readonly Vec2[];

/** A chain of pieces, each with an equal share of the parameter whatever its length. */
export interface BezierCurve {
  readonly kind: "bezier";
  readonly segs: readonly BezierSegment[];
}

/** A curve in the plane of a sketch; its parameter runs from 0 to 1. */
export type Curve2D = LineCurve | ArcCurve | EllipseCurve | BezierCurve;

/** [min x, min y, max x, max y]. */
export type Box2 = readonly [minX: number, minY: number, maxX: number, maxY: number];

/** The length within which curves count as touching, unless the caller scales it. */
export const INTERSECTION_TOLERANCE = 1e-6;
export const FULL_TURN = 2 * Math.PI;
