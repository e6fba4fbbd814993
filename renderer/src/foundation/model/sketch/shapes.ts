/*
 * Builds rectangles, circles and polylines as new sketches, leaving the one passed in unchanged.
 * Each builder creates points first, then the curves that name them by id, and appends both before
 * any constraints or dimensions that refer to them. One allocator serves a whole build, while the
 * sketch is handed from step to step, since each step appends to the result of the one before. The
 * ids of the new entities are returned with the sketch, so that callers can refer to them.
 */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";

import { idAllocator, nextDimensionName, type IdAllocator } from "./ids.ts";
import {
  ORIGIN_POINT_ID,
  type CircleEntity,
  type DimensionKind,
  type LineEntity,
  type PointEntity,
  type Sketch,
  type SketchConstraint,
  type SketchEntity,
} from "./sketch.ts";

export interface ShapeOptions {
  readonly construction?: boolean;
  /** Dimensions from the origin. */
  readonly position?: boolean;
  /** Dimensions of the shape itself. */
  readonly size?: boolean;
}

type FourIds = readonly [string, string, string, string];

/** Appends a driving dimension of the value's magnitude. */
export const addDimension = (
  sketch: Sketch,
  allocate: IdAllocator,
  kind: DimensionKind,
  refs: readonly string[],
  value: number,
): Sketch => ({
  ...sketch,
  dimensions: [
    ...sketch.dimensions,
    { id: allocate("m"), name: nextDimensionName(sketch), kind, refs, value: Math.abs(value) },
  ],
});

export function addConstraints(sketch: Sketch, constraints: readonly Omit<SketchConstraint, "id">[]): Sketch {
  // A single allocator for the whole batch keeps its ids apart: two constraints added after k5
  // become k6 and k7.
  const allocate = idAllocator(sketch);
  const added = constraints.map((constraint) => ({ id: allocate("k"), ...constraint }));
  return { ...sketch, constraints: [...sketch.constraints, ...added] };
}

/** A rectangle between two opposite corners, counter-clockwise from its lower left one and from its bottom line. */
export function addRectangle(
  sketch: Sketch,
  corner: Vec2,
  opposite: Vec2,
  options: ShapeOptions = {},
): { readonly sketch: Sketch; readonly pointIds: FourIds; readonly lineIds: FourIds } {
  // Sorting each axis by itself makes the drag direction irrelevant: corners (0, 50) and (80, 0)
  // give left 0, right 80, bottom 0 and top 50.
  const [left, right] = ascending(corner[0], opposite[0]);
  const [bottom, top] = ascending(corner[1], opposite[1]);
  const allocate = idAllocator(sketch);

  // The order of these calls fixes the ids, and with them the order of `pointIds` and `lineIds`.
  const a = newPoint(allocate, [left, bottom], options.construction);
  const b = newPoint(allocate, [right, bottom], options.construction);
  const c = newPoint(allocate, [right, top], options.construction);
  const d = newPoint(allocate, [left, top], options.construction);
  const bottomLine = newLine(allocate, a, b, options.construction);
  const rightLine = newLine(allocate, b, c, options.construction);
  const topLine = newLine(allocate, c, d, options.construction);
  const leftLine = newLine(allocate, d, a, options.construction);

  // addConstraints makes an allocator of its own. That causes no clash, because it hands out "k"
  // ids only and this function takes "p", "l" and "m".
  let result = addConstraints(addEntities(sketch, [a, b, c, d, bottomLine, rightLine, topLine, leftLine]), [
    { kind: "horizontal", refs: [bottomLine.id] },
    { kind: "vertical", refs: [rightLine.id] },
    { kind: "horizontal", refs: [topLine.id] },
    { kind: "vertical", refs: [leftLine.id] },
  ]);
  if (options.position) result = addPosition(result, allocate, a);
  if (options.size) {
    // One width and one height are enough: the horizontal and vertical constraints carry them over
    // to the top and left lines.
    result = addDimension(result, allocate, "distance", [bottomLine.id], right - left);
    result = addDimension(result, allocate, "distance", [rightLine.id], top - bottom);
  }
  return {
    sketch: result,
    pointIds: [a.id, b.id, c.id, d.id],
    lineIds: [bottomLine.id, rightLine.id, topLine.id, leftLine.id],
  };
}

export function addCircle(
  sketch: Sketch,
  position: Vec2,
  radius: number,
  options: ShapeOptions = {},
): { readonly sketch: Sketch; readonly centerId: string; readonly circleId: string } {
  const allocate = idAllocator(sketch);
  // The centre doesn't get the construction option, so it stays an ordinary point even when its
  // circle is construction geometry.
  const center = newPoint(allocate, position);
  const circle: CircleEntity = {
    id: allocate("c"),
    kind: "circle",
    center: center.id,
    radius,
    ...(options.construction && { construction: true }),
  };
  let result = addEntities(sketch, [center, circle]);
  if (options.position) result = addPosition(result, allocate, center);
  if (options.size) result = addDimension(result, allocate, "diameter", [circle.id], 2 * radius);
  return { sketch: result, centerId: center.id, circleId: circle.id };
}

/** Lines from point to point, and back to the first when closed. */
export function addPolyline(
  sketch: Sketch,
  positions: readonly Vec2[],
  options: { readonly closed?: boolean; readonly construction?: boolean } = {},
): { readonly sketch: Sketch; readonly pointIds: readonly string[]; readonly lineIds: readonly string[] } {
  const allocate = idAllocator(sketch);
  // All points exist before the first line, so the closing line can name the first one.
  const points = positions.map((position) => newPoint(allocate, position));
  const lines: LineEntity[] = [];
  points.forEach((point, i) => {
    // Past the last point there is no next one, and a closed polyline falls back to the first.
    // With a single point that is the point itself, which the test below skips. It compares
    // objects, not coordinates, so two positions at the same place still get a line between them.
    const next = points[i + 1] ?? (options.closed ? points[0] : undefined);
    if (next && next !== point) lines.push(newLine(allocate, point, next, options.construction));
  });
  return {
    sketch: addEntities(sketch, [...points, ...lines]),
    pointIds: points.map((point) => point.id),
    lineIds: lines.map((line) => line.id),
  };
}

const ascending = (a: number, b: number): readonly [number, number] => (a < b ? [a, b] : [b, a]);

const addEntities = (sketch: Sketch, entities: readonly SketchEntity[]): Sketch => ({
  ...sketch,
  entities: [...sketch.entities, ...entities],
});

/**
 * The default also covers an option that was left out. The field is written only when true, so
 * ordinary entities don't carry it.
 */
const newPoint = (allocate: IdAllocator, [x, y]: Vec2, construction = false): PointEntity => ({
  id: allocate("p"),
  kind: "point",
  x,
  y,
  ...(construction && { construction }),
});

/**
 * Stores the ids of its ends, not their coordinates, so the points remain the only place where
 * positions are kept.
 */
const newLine = (allocate: IdAllocator, a: PointEntity, b: PointEntity, construction = false): LineEntity => ({
  id: allocate("l"),
  kind: "line",
  a: a.id,
  b: b.id,
  ...(construction && { construction }),
});

function addPosition(sketch: Sketch, allocate: IdAllocator, point: PointEntity): Sketch {
  const refs = [ORIGIN_POINT_ID, point.id];
  // The second call must build on `across`: starting from `sketch` again would lose the first
  // dimension. A point at (-40, 20) gets 40 and 20.
  const across = addDimension(sketch, allocate, "horizontalDistance", refs, point.x);
  return addDimension(across, allocate, "verticalDistance", refs, point.y);
}
