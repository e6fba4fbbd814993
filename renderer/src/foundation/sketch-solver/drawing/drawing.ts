import { dot2, sub2 } from "#foundation/basics/math/vec2.ts";
import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import type { Sketch, SketchEntity } from "#foundation/model/sketch/sketch.ts";

import { commonEnd } from "../problem/common-end.ts";
import { drawnShapes } from "../problem/drawn-shapes.ts";
import type { ValueOf } from "../problem/equations.ts";
import { roundedCorners } from "../problem/rounded-corners.ts";
import type { SolverGeometry } from "../problem/solver-geometry.ts";
import type { SolverProblem } from "../problem/solver-problem.ts";
import type { SolverLine, SolverPoint } from "../problem/unknowns.ts";

import { movesFor, resizedDistances, type Move, type ResizedDistance } from "./asked-changes.ts";
import { AXES, movingAxes, type AxisName } from "./axes.ts";
import { drawnArcsOf, type DrawnArc } from "./drawn-arcs.ts";
import { SAME_PLACE } from "./outline.ts";
import type { Shape } from "./shape.ts";

export interface DrawnPoint {
  readonly id: string;
  readonly point: SolverPoint;
  readonly shape: Shape;
}

/** Up to the corners that it had before they were rounded. */
export interface DrawnLine extends SolverLine {
  readonly id: string;
  readonly shape: Shape;
  readonly isHelper: boolean;
  readonly isLevelOrUpright: boolean;
  /** What roundings have left of it. */
  readonly rest: SolverLine;
}

/** A sketch before it changes. */
export interface Drawing {
  /** Without the constraints that don't hold yet. */
  readonly sketch: Sketch;
  readonly geometry: SolverGeometry;
  readonly at: ValueOf;
  /** Without the copies of patterns: they look like the first one, and stand where it has them. */
  readonly points: readonly DrawnPoint[];
  readonly lines: readonly DrawnLine[];
  readonly arcs: readonly DrawnArc[];
  /** The greater of its width and height. */
  readonly size: number;
  /** What is no further apart is meant as one place, or as level with each other. */
  readonly near: number;
  readonly shapeOf: (pointId: string) => Shape;
  /** The ids of corners that are rounded, and still stand where the lines would meet. */
  readonly rounded: readonly string[];
  readonly moves: readonly Move[];
  /** Distances that get another value. */
  readonly resized: readonly ResizedDistance[];
  /** Along which anything moves: where only widths change, heights needn't be looked at. */
  readonly axes: readonly AxisName[];
  /** The same for all points that are drawn at one place. */
  readonly placeOf: (point: SolverPoint) => string;
  /** Whether two curves that end there are asked to run on smoothly. */
  readonly isSmoothAt: (point: SolverPoint) => boolean;
}

/** Millimetres. */
const LEVEL = 1e-6;
const SMALLEST = 1e-3;
/** A share of a size: by so much, what is drawn by hand is hardly ever exact. */
const BY_HAND = 0.002;

/** `isNew` tells the constraints and dimensions that don't hold yet. */
export function drawingOf(
  asked: Sketch,
  { geometry, values }: Pick<SolverProblem, "geometry" | "values">,
  isNew: (id: string) => boolean,
): Drawing {
  const at = geometry.unknowns.valueOf;
  const sketch = { ...asked, constraints: asked.constraints.filter(({ id }) => !isNew(id)) };
  const shapes = drawnShapes(sketch);
  const shapeOf = (pointId: string): Shape => shapes.of(pointId);
  const shapesOf = (refs: readonly string[]): ReadonlySet<Shape> =>
    new Set(refs.map((ref) => shapeOf(entityPointIds(geometry.entities.get(ref))[0] ?? ref)));
  const changes = {
    entities: asked.entities,
    constraints: asked.constraints.filter(({ id }) => isNew(id)),
    dimensions: asked.dimensions.filter(({ id }) => isNew(id)),
  };

  const entities = withoutCopies(sketch, geometry);
  const rounded = roundedCorners(sketch);
  const size = sizeOf(sketch, geometry);
  const placeOf = placeNames(at);
  const smooth = new Set(smoothJoints(sketch, geometry).map(placeOf));
  return {
    sketch,
    geometry,
    at,
    points: entities.flatMap(({ id, kind }) => {
      const point = kind === "point" ? geometry.point(id) : undefined;
      return point ? [{ id, point, shape: shapeOf(id) }] : [];
    }),
    lines: entities.flatMap((entity) => {
      const line = entity.kind === "line" ? geometry.line(entity.id) : undefined;
      if (entity.kind !== "line" || !line) return [];
      const { id, construction: isHelper = false } = entity;
      const corners = [...rounded].flatMap(([corner, sides]) => (sides.includes(entity) ? [corner] : []));
      const { a, b } = upToCorners(corners, line, geometry);
      const shape = shapeOf(entity.a);
      return { id, a, b, rest: line, shape, isHelper, isLevelOrUpright: isLevelOrUpright(line, at) };
    }),
    arcs: drawnArcsOf(sketch.entities, geometry, shapeOf),
    size,
    near: Math.max(SAME_PLACE, BY_HAND * size),
    shapeOf,
    rounded: [...rounded.keys()],
    moves: movesFor(changes, shapesOf),
    resized: resizedDistances(changes, values, shapesOf),
    axes: movingAxes(asked, isNew),
    placeOf,
    isSmoothAt: (point) => smooth.has(placeOf(point)),
  };
}

function withoutCopies({ entities, patterns = [] }: Sketch, geometry: SolverGeometry): readonly SketchEntity[] {
  // The first copy stands where the line ends that tells the spacing.
  const spacings = patterns.flatMap((pattern) => (pattern.kind === "linear" ? pattern.lines : []));
  const copies = new Set([
    ...patterns.flatMap(({ created }) => created),
    ...spacings.flatMap((id) => entityPointIds(geometry.entities.get(id))[1] ?? []),
  ]);
  return entities.filter(({ id }) => !copies.has(id));
}

/** So another radius at one of them leaves its length and all else as it is. */
function upToCorners(corners: readonly string[], line: SolverLine, geometry: SolverGeometry): SolverLine {
  const start = geometry.position(line.a);
  const way = sub2(geometry.position(line.b), start);
  const along = (point: SolverPoint): number => dot2(way, sub2(geometry.position(point), start));
  const points = [line.a, ...corners.flatMap((id) => geometry.point(id) ?? []), line.b];
  const [a = line.a, ...others] = points.toSorted((one, other) => along(one) - along(other));
  return { a, b: others.at(-1) ?? line.b };
}

/** The greater of its width and height, or the widest circle. */
function sizeOf({ entities }: Sketch, geometry: SolverGeometry): number {
  const points = entities.flatMap(({ id }) => geometry.point(id) ?? []);
  const spans = AXES.map((axis) => {
    const places = points.map((point) => geometry.unknowns.valueOf(point[axis]));
    return Math.max(...places) - Math.min(...places);
  });
  const widths = entities.map((entity) => (entity.kind === "circle" ? 2 * entity.radius : 0));
  return Math.max(SMALLEST, ...spans, ...widths);
}

/** They are asked for often, and writing a number takes long: so it is done once for each point. */
function placeNames(at: ValueOf): Drawing["placeOf"] {
  const places = new Map<SolverPoint, string>();
  return (point) => {
    const place = places.get(point) ?? `${at(point.x).toFixed(4)} ${at(point.y).toFixed(4)}`;
    places.set(point, place);
    return place;
  };
}

const smoothJoints = ({ constraints }: Sketch, geometry: SolverGeometry): readonly SolverPoint[] =>
  constraints.flatMap(({ kind, refs }) => {
    const [first, second] = refs.map((id) => geometry.entities.get(id));
    const end = kind === "tangent" && first && second ? commonEnd(first, second) : undefined;
    return geometry.point(end) ?? [];
  });

export const isLevelOrUpright = ({ a, b }: SolverLine, at: ValueOf): boolean =>
  AXES.some((axis) => Math.abs(at(b[axis]) - at(a[axis])) < LEVEL);

/** Whether a side can change along the axes that move. */
export const canStretch = ({ a, b }: SolverLine, { at, axes }: Drawing): boolean =>
  axes.some((axis) => at(a[axis]) !== at(b[axis]));
