import { dot2, sub2 } from "#foundation/basics/math/vec2.ts";
import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import { entityMap, ORIGIN_POINT_ID, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { measureSketchDimension } from "#foundation/sketch-edit/dimensions/measure-dimension.ts";

import { commonEnd } from "../problem/common-end.ts";
import { drawnShapes } from "../problem/drawn-shapes.ts";
import type { ValueOf } from "../problem/equations.ts";
import { roundedCorners } from "../problem/rounded-corners.ts";
import type { SolverGeometry } from "../problem/solver-geometry.ts";
import type { SolverProblem } from "../problem/solver-problem.ts";
import type { SolverLine, SolverPoint } from "../problem/unknowns.ts";

import { AXES } from "./axes.ts";
import { drawnArcsOf, type DrawnArc } from "./drawn-arcs.ts";

/** The points that curves join, directly or through others. */
export type Shape = ReadonlySet<string>;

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

/** Shapes that are asked to stand in another way to each other; the origin may be one. */
export interface Move {
  readonly shapes: ReadonlySet<Shape>;
  /** They come to another place altogether, and not only nearer or further away. */
  readonly isFar: boolean;
}

export interface ResizedDistance {
  readonly shapes: ReadonlySet<Shape>;
  readonly drawn: number;
  readonly asked: number;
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
  /** So little apart, places are meant as one. */
  readonly near: number;
  readonly shapeOf: (pointId: string) => Shape;
  /** The ids of corners that are rounded, and still stand where the lines would meet. */
  readonly rounded: ReadonlySet<string>;
  readonly moves: readonly Move[];
  /** Distances that get another value. */
  readonly resized: readonly ResizedDistance[];
  /** Shapes that end on discs or arcs, with the shapes of these: they go along with them. */
  readonly endsOn: ReadonlyMap<Shape, ReadonlySet<Shape>>;
  /** The same for all points that are drawn at one place. */
  readonly placeOf: (point: SolverPoint) => string;
  /** Whether two curves that end there are asked to run on smoothly. */
  readonly isSmoothAt: (point: SolverPoint) => boolean;
}

/** Millimetres. */
const LEVEL = 1e-6;
const SMALLEST = 1e-3;
const NEAREST = 0.02;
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
  const rounded = roundedCorners(sketch);
  const shapeOf = (id: string): Shape => shapes.of(id);

  const patterns = sketch.patterns ?? [];
  // The first of them stands where the line ends that tells the spacing.
  const spacings = patterns.flatMap((pattern) => (pattern.kind === "linear" ? pattern.lines : []));
  const copies = new Set([
    ...patterns.flatMap(({ created }) => created),
    ...spacings.flatMap((id) => entityPointIds(geometry.entities.get(id))[1] ?? []),
  ]);
  const entities = sketch.entities.filter(({ id }) => !copies.has(id));
  const points = entities.flatMap(({ id, kind }): readonly DrawnPoint[] => {
    const point = kind === "point" ? geometry.point(id) : undefined;
    return point ? [{ id, point, shape: shapeOf(id) }] : [];
  });
  const lines = entities.flatMap((entity): readonly DrawnLine[] => {
    const rest = entity.kind === "line" ? geometry.line(entity.id) : undefined;
    if (entity.kind !== "line" || !rest) return [];
    const side = { id: entity.id, shape: shapeOf(entity.a), isHelper: entity.construction === true };
    if (rounded.size === 0) return [drawnLine(side, rest, at)];
    const way = sub2(geometry.position(rest.b), geometry.position(rest.a));
    const corners = [...rounded].flatMap(([id, sides]) =>
      sides.some(({ id: own }) => own === entity.id) ? (geometry.point(id) ?? []) : [],
    );
    const inOrder = [rest.a, ...corners, rest.b].toSorted((one, other) =>
      dot2(way, sub2(geometry.position(one), geometry.position(other))),
    );
    const whole = { a: inOrder[0] ?? rest.a, b: inOrder.at(-1) ?? rest.b };
    return [{ ...drawnLine(side, whole, at), rest }];
  });

  const everywhere = sketch.entities.flatMap(({ id }) => geometry.point(id) ?? []);
  const spans = AXES.map((axis) => {
    const places = everywhere.map((point) => at(point[axis]));
    return Math.max(...places) - Math.min(...places);
  });
  const widths = sketch.entities.map((entity) => (entity.kind === "circle" ? 2 * entity.radius : 0));
  const size = Math.max(SMALLEST, ...spans, ...widths);
  const tiedBy = (refs: readonly string[]): ReadonlySet<Shape> =>
    new Set(refs.map((ref) => shapeOf(entityPointIds(geometry.entities.get(ref))[0] ?? ref)));
  const constraintIds = new Set(asked.constraints.map(({ id }) => id));
  const moves = [...asked.constraints, ...asked.dimensions].flatMap(({ id, refs }): readonly Move[] => {
    if (!isNew(id)) return [];
    const tied = tiedBy(refs);
    return tied.size > 1 ? [{ shapes: tied, isFar: constraintIds.has(id) || tied.has(shapeOf(ORIGIN_POINT_ID)) }] : [];
  });
  const drawnEntities = entityMap(asked);
  const resized = asked.dimensions.flatMap(({ id, kind, refs }): readonly ResizedDistance[] => {
    const drawn = kind === "distance" && isNew(id) ? measureSketchDimension(drawnEntities, kind, refs) : undefined;
    return drawn === undefined ? [] : [{ shapes: tiedBy(refs), drawn, asked: values.get(id) ?? drawn }];
  });
  const endsOn = new Map<Shape, Set<Shape>>();
  for (const {
    kind,
    refs: [point = "", curve = ""],
  } of asked.constraints) {
    const rim = kind === "pointOnObject" ? geometry.entities.get(curve) : undefined;
    const [ending, disc] = [shapeOf(point), rim && "center" in rim ? shapeOf(rim.center) : undefined];
    if (disc && disc !== ending) endsOn.set(ending, (endsOn.get(ending) ?? new Set()).add(disc));
  }
  const places = new Map<SolverPoint, string>();
  const placeOf = (point: SolverPoint): string => {
    const place = places.get(point) ?? `${at(point.x).toFixed(4)} ${at(point.y).toFixed(4)}`;
    places.set(point, place);
    return place;
  };
  const smooth = new Set(
    sketch.constraints.flatMap(({ kind, refs }) => {
      const [first, second] = refs.map((id) => geometry.entities.get(id));
      const joint = kind === "tangent" && first && second ? geometry.point(commonEnd(first, second)) : undefined;
      return joint ? [placeOf(joint)] : [];
    }),
  );
  return {
    sketch,
    geometry,
    at,
    points,
    lines,
    arcs: drawnArcsOf(sketch.entities, geometry, shapeOf),
    size,
    near: Math.max(NEAREST, BY_HAND * size),
    shapeOf,
    rounded: new Set(rounded.keys()),
    moves,
    resized,
    endsOn,
    placeOf,
    isSmoothAt: (point) => smooth.has(placeOf(point)),
  };
}

export const drawnLine = (
  { id, shape, isHelper }: Pick<DrawnLine, "id" | "shape" | "isHelper">,
  line: SolverLine,
  at: ValueOf,
): DrawnLine => ({
  id,
  a: line.a,
  b: line.b,
  shape,
  isHelper,
  isLevelOrUpright: isLevelOrUpright(line, at),
  rest: line,
});

/** Level or upright. */
export const isLevelOrUpright = ({ a, b }: SolverLine, at: ValueOf): boolean =>
  AXES.some((axis) => Math.abs(at(b[axis]) - at(a[axis])) < LEVEL);
