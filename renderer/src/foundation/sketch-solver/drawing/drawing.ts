import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { ArcCurve, Curve2D } from "#foundation/geometry/curves/curve.ts";
import type { Sketch, SketchDimension } from "#foundation/model/sketch/sketch.ts";

import type { Shape } from "../problem/drawn-shapes.ts";
import type { ValueOf } from "../problem/equations.ts";
import type { SolverGeometry } from "../problem/solver-geometry.ts";
import type { SolverCircle, SolverLine, SolverPoint, Unknown } from "../problem/unknowns.ts";

import type { AxisName, Box } from "./places.ts";

/** Something that can be measured of a drawing, such as a length. */
export interface Measured {
  readonly unknowns: readonly Unknown[];
  readonly measure: Measure;
  /** What it was before the change. */
  readonly drawn: number;
}

/** Tells what it is now, and writes its slope along each of the unknowns. */
export type Measure = (valueOf: ValueOf, slopes: Float64Array) => number;

/** An unknown and how many times it counts in a sum. */
export type Term = readonly [unknown: Unknown, factor: number];

/** A place in a drawing. */
export interface Spot {
  readonly place: Vec2;
  /** How far it goes along a direction when the drawing changes. */
  readonly along: (way: Vec2) => readonly Term[];
}

export interface DrawnPoint {
  readonly id: string;
  readonly point: SolverPoint;
  readonly shape: Shape;
}

interface Side {
  readonly id: string;
  readonly shape: Shape;
  /** Dashed. */
  readonly isHelper: boolean;
}

/**
 * A straight side, up to the corners that it had before they were rounded: another radius leaves it as it is. Also a way between
 * the points of a spline, or an axis of an ellipse.
 */
export interface DrawnLine extends Side, SolverLine {
  readonly isCurve: boolean;
  readonly isLevelOrUpright: boolean;
  readonly start: Vec2;
  readonly way: Vec2;
  readonly length: number;
}

/** A circle or an arc. */
export interface DrawnArc extends Side, SolverCircle {
  readonly isCircle: boolean;
  /** Between two sides that count up to the corner where they would meet. */
  readonly isRounding: boolean;
  /** None of a circle. */
  readonly ends: readonly SolverPoint[];
  readonly curve: ArcCurve;
}

/** What is drawn of a shape. */
export interface Outline {
  readonly shape: Shape;
  /** Its corners, and where its arcs reach farthest. */
  readonly spots: readonly Spot[];
  readonly box: Box;
  readonly middle: Spot;
  readonly curves: readonly Curve2D[];
  /** The smallest outline in which it lies. */
  readonly frame: Outline | undefined;
  /** Its frame, or else the smallest larger outline that it touches or crosses: it goes along with that. */
  readonly base: Outline | undefined;
}

/** Among which it is looked for what is ahead. */
export interface Sides {
  readonly lines: readonly DrawnLine[];
  readonly arcs: readonly DrawnArc[];
}

/** What is met from a place, straight on. */
export interface Sight {
  readonly side: DrawnLine | DrawnArc;
  /** A circle that is met from outside: the distance doesn't know what it grows by. */
  readonly hole?: DrawnArc | undefined;
  readonly distance: Measured;
}

/** A sketch before it changes: its lines, arcs and points, and what they make up. */
export interface Drawing {
  /** Without the constraints that don't hold yet. */
  readonly sketch: Sketch;
  readonly geometry: SolverGeometry;
  readonly at: ValueOf;
  /** Without the copies of patterns: they look like the first one, and stand where it has them. */
  readonly points: readonly DrawnPoint[];
  readonly lines: readonly DrawnLine[];
  readonly arcs: readonly DrawnArc[];
  /** The greater of its width and height, from point to point. */
  readonly size: number;
  /** What is no further apart is meant as one place, or as level with each other. */
  readonly near: number;
  /** Along which anything moves. */
  readonly axes: readonly AxisName[];
  /** Whether it can turn or get longer: what runs straight across the only axis along which anything moves doesn't. */
  readonly canStretch: (line: SolverLine) => boolean;
  readonly shapeOf: (pointId: string) => Shape;
  /** Dimensions that don't hold yet. */
  readonly newSizes: readonly SketchDimension[];
  /** Shapes that a new constraint sends to another place. */
  readonly sent: ReadonlySet<Shape>;
  /** Shapes that get another distance from each other. */
  readonly shifted: ReadonlySet<Shape>;
  /** The same for all points that are drawn at one place. */
  readonly placeName: (point: SolverPoint) => string;
  readonly outlines: readonly Outline[];
  /** Circles, and arcs that are more than half of one together. */
  readonly discs: ReadonlySet<DrawnArc>;
  /** On which something ends there, or into which it runs by a rounded corner. */
  readonly discAt: (point: SolverPoint) => DrawnArc | undefined;
}

/** What is read first. */
export type Strokes = Omit<Drawing, "outlines" | "discs" | "discAt">;
