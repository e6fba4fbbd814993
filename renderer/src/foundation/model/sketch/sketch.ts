import type { Vec2 } from "#foundation/basics/math/vec2.ts";

import type { FeatureRecord } from "../document/project-document.ts";
import type { EdgeRef, FaceRef } from "../references/face-and-edge-refs.ts";
import type { PlaneRef } from "../references/plane-refs.ts";

/** The origin (0, 0) of every sketch; constraints and dimensions may name it, entities may not. */
export const ORIGIN_POINT_ID = "origin";

interface EntityBase {
  readonly id: string;
  /** Solved and drawn, but never the boundary of a profile. */
  readonly construction?: boolean;
}

export interface PointEntity extends EntityBase {
  readonly kind: "point";
  readonly x: number;
  readonly y: number;
}

export interface LineEntity extends EntityBase {
  readonly kind: "line";
  readonly a: string;
  readonly b: string;
}

export interface CircleEntity extends EntityBase {
  readonly kind: "circle";
  readonly center: string;
  readonly radius: number;
}

/** Counter-clockwise from `start` to `end`. */
export interface ArcEntity extends EntityBase {
  readonly kind: "arc";
  readonly center: string;
  readonly start: string;
  readonly end: string;
}

/** `major` and `minor` are the ends of the semi-axes. */
export interface EllipseEntity extends EntityBase {
  readonly kind: "ellipse";
  readonly center: string;
  readonly major: string;
  readonly minor: string;
}

/** Counter-clockwise from `start` to `end`. */
export interface EllipticArcEntity extends EntityBase {
  readonly kind: "ellipticArc";
  readonly center: string;
  readonly major: string;
  readonly minor: string;
  readonly start: string;
  readonly end: string;
}

/** "fit" runs through its points, "control" takes them as the control polygon of a clamped B-spline. */
export interface SplineEntity extends EntityBase {
  readonly kind: "spline";
  readonly mode: "fit" | "control";
  readonly points: readonly string[];
  readonly degree?: number;
  readonly knots?: readonly number[];
  readonly handles?: readonly [start: string | null, end: string | null];
}

/** Laid out once, when it is written: the document needs no font to draw it. */
export interface TextEntity extends EntityBase {
  readonly kind: "text";
  readonly anchor: string;
  readonly text: string;
  readonly font: string;
  /** Glyph outlines as path text, in units of the cap height. */
  readonly outline: string;
  /** Cap height in millimetres. */
  readonly height: number;
  readonly angle: number;
  readonly align?: "center" | "right";
}

export type CurveEntity =
  | LineEntity
  | CircleEntity
  | ArcEntity
  | EllipseEntity
  | EllipticArcEntity
  | SplineEntity
  | TextEntity;

export type SketchEntity = PointEntity | CurveEntity;
export type SketchEntityKind = SketchEntity["kind"];

export const CONSTRAINT_KINDS = [
  "coincident",
  "horizontal",
  "vertical",
  "parallel",
  "perpendicular",
  "tangent",
  "equal",
  "fixed",
  "midpoint",
  "symmetric",
  "concentric",
  "pointOnObject",
  "translate",
  "rotate",
] as const;
export type ConstraintKind = (typeof CONSTRAINT_KINDS)[number];

export interface SketchConstraint {
  readonly id: string;
  readonly kind: ConstraintKind;
  readonly refs: readonly string[];
  /** The angle of "rotate", in degrees. */
  readonly value?: number;
}

export const DIMENSION_KINDS = [
  "distance",
  "horizontalDistance",
  "verticalDistance",
  "radius",
  "diameter",
  "angle",
] as const;
export type DimensionKind = (typeof DIMENSION_KINDS)[number];

export interface SketchDimension {
  readonly id: string;
  /** How expressions refer to it. */
  readonly name: string;
  readonly kind: DimensionKind;
  readonly refs: readonly string[];
  /** A magnitude, in millimetres or degrees. */
  readonly value: number;
  readonly expression?: string;
  /** Where the label stands: its distance from the geometry, and its place along it as a fraction. */
  readonly offset?: number;
  readonly along?: number;
  /** Only measures. */
  readonly driven?: boolean;
}

export type ProjectionSource =
  | { readonly kind: "edge"; readonly ref: EdgeRef }
  | { readonly kind: "face"; readonly ref: FaceRef };

/** Curves that follow a body's edge or the outline of a face. */
export interface SketchProjection {
  readonly id: string;
  readonly source: ProjectionSource;
  readonly entities: readonly string[];
  /**
   * Of a face's outline: which edge each curve was drawn from, by the curve's id. What is missing in `entities` was taken
   * out by the user. Older files have none until the first edit, for which the kernel finds them wherever they are beyond doubt.
   */
  readonly edges?: Readonly<Record<string, string>>;
  /**
   * Curves that were offset from these, each chain by itself: its curves by those that they run beside. They keep their
   * distance when the source moves, unless they were moved away.
   */
  readonly offsets?: readonly OffsetCurves[];
}

export type OffsetCurves = Readonly<Record<string, string>>;

/** The most instances along one direction of a pattern. */
export const MAX_PATTERN_COUNT = 200;

interface PatternBase {
  readonly id: string;
  readonly sources: readonly string[];
  readonly created: readonly string[];
  /** Counts the source geometry itself. */
  readonly count: number;
  /**
   * The ids of copies that a lower count took away, by what they hung on. They get them back with a higher one, so that
   * steps on them work again.
   */
  readonly earlier?: Readonly<Record<string, string>>;
  /** Sources that a lower count of another pattern took away; they are repeated again once they are back. */
  readonly awaited?: readonly string[];
}

export interface LinearSketchPattern extends PatternBase {
  readonly kind: "linear";
  /** One or two direction lines, whose lengths carry the spacing. */
  readonly lines: readonly string[];
  readonly count2?: number;
}

export interface CircularSketchPattern extends PatternBase {
  readonly kind: "circular";
  readonly center: string;
  /** The total angle, in degrees. */
  readonly angle: number;
}

export type SketchPattern = LinearSketchPattern | CircularSketchPattern;

/** The fingerprint of a region, by which a redrawn region is found again. */
export interface RegionMemoryEntry {
  readonly key: string;
  readonly sample: Vec2;
  readonly area: number;
  /** [min u, min v, max u, max v] of the outer loop. */
  readonly box: readonly [number, number, number, number];
  /**
   * The region's lasting number, which it keeps while it is redrawn: steps that use the whole sketch name their faces
   * by it. Older files have none; their regions count in order.
   */
  readonly n?: number;
  /** The curves around it and their points, once some were deleted: what is drawn in their place gets their ids. */
  readonly outline?: readonly SketchEntity[];
}

/** A point ([x, y]) or circle ([radius]) that new sizes have moved since the user last drew. */
export interface ResizedEntity {
  readonly id: string;
  /** As it was drawn, and last as it is now. Older files have others between these. */
  readonly places: readonly (readonly number[])[];
}

export interface Sketch {
  readonly entities: readonly SketchEntity[];
  readonly constraints: readonly SketchConstraint[];
  readonly dimensions: readonly SketchDimension[];
  readonly projections?: readonly SketchProjection[];
  readonly regionMemory?: readonly RegionMemoryEntry[];
  readonly patterns?: readonly SketchPattern[];
  /** How it was drawn, where that isn't how it is now: all sizes change from there. */
  readonly resized?: readonly ResizedEntity[];
  /** Only during an edit, never stored: names that formulas outside the sketch read, and no new dimension gets. */
  readonly reservedNames?: readonly string[];
}

export const EMPTY_SKETCH: Sketch = { entities: [], constraints: [], dimensions: [] };

/** A sketch as a step of the History. */
export interface SketchFeature extends FeatureRecord, Sketch {
  readonly kind: "sketch";
  readonly plane: PlaneRef;
}

export type EntityMap = ReadonlyMap<string, SketchEntity>;

export const entityMap = (sketch: Pick<Sketch, "entities">): EntityMap =>
  new Map(sketch.entities.map((entity) => [entity.id, entity]));

const ORIGIN: Vec2 = [0, 0];

/** The position of a point; nothing for a missing id or a curve's. */
export function pointOf(entities: EntityMap, id: string): Vec2 | undefined {
  if (id === ORIGIN_POINT_ID) return ORIGIN;
  const entity = entities.get(id);
  return entity?.kind === "point" ? [entity.x, entity.y] : undefined;
}

/** The step with another sketch, whose optional lists it gets only where that has them. */
export function withGeometry(feature: SketchFeature, sketch: Sketch): SketchFeature {
  const { projections: _projections, patterns: _patterns, regionMemory: _memory, resized: _resized, ...kept } = feature;
  return { ...kept, ...sketchGeometry(sketch) };
}

/** The sketch fields of a sketch step; optional lists only where the step has them. */
export function sketchGeometry(feature: Sketch): Sketch {
  const { entities, constraints, dimensions, projections, regionMemory, patterns, resized } = feature;
  return {
    entities,
    constraints,
    dimensions,
    ...(projections && { projections }),
    ...(regionMemory && { regionMemory }),
    ...(patterns && { patterns }),
    ...(resized && { resized }),
  };
}
