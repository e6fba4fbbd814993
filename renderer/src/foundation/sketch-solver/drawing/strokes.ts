import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import type { Sketch, SketchConstraint, SketchDimension } from "#foundation/model/sketch/sketch.ts";

import { drawnShapes, type Shape } from "../problem/drawn-shapes.ts";
import type { ValueOf } from "../problem/equations.ts";
import { roundedCorners } from "../problem/rounded-corners.ts";
import type { SolverGeometry } from "../problem/solver-geometry.ts";
import type { SolverPoint } from "../problem/unknowns.ts";

import type { Strokes } from "./drawing.ts";
import { drawnArcsOf } from "./drawn-arcs.ts";
import { drawnLinesOf } from "./drawn-lines.ts";
import { movingAxes } from "./moving-axes.ts";
import { boxAround, SAME_PLACE, widthOf } from "./places.ts";

const SMALLEST = 1e-3;
/** A share of a size: by so much, what is drawn by hand is hardly ever exact. */
const BY_HAND = 0.002;
/** `isUnmet` tells the constraints and dimensions that don't hold yet. */
export function strokesOf(asked: Sketch, geometry: SolverGeometry, isUnmet: (id: string) => boolean): Strokes {
  const at = geometry.unknowns.valueOf;
  const sketch = { ...asked, constraints: asked.constraints.filter(({ id }) => !isUnmet(id)) };
  const shapes = drawnShapes(sketch);
  const pointsOf = (id: string): readonly string[] => entityPointIds(geometry.entities.get(id));
  const patterns = sketch.patterns ?? [];
  // What a pattern repeats in a row is one shape with its copies.
  for (const { kind, sources, created } of patterns) {
    const curves = kind === "linear" ? created.map(pointsOf).filter(([first]) => first !== undefined) : [];
    for (const [i, copied] of curves.entries())
      shapes.join([...pointsOf(sources[i % sources.length] ?? ""), ...copied]);
  }
  const shapeOf = (pointId: string): Shape => shapes.of(pointId);
  const shapeWith = (id: string): Shape => shapeOf(pointsOf(id)[0] ?? id);
  const rounded = roundedCorners(sketch);
  const copies = new Set(patterns.flatMap(({ created }) => created));
  const points = sketch.entities.flatMap(({ id, kind }) => {
    const point = kind === "point" && !copies.has(id) ? geometry.point(id) : undefined;
    return point ? [{ id, point, shape: shapeOf(id) }] : [];
  });
  const box = boxAround(points.map(({ point }) => geometry.position(point)));
  const size = Math.max(SMALLEST, widthOf(box, 0), widthOf(box, 1));
  const axes = movingAxes(asked, isUnmet);
  /** Those that anything new asks of together. */
  const joinedBy = (asking: readonly (SketchConstraint | SketchDimension)[]): ReadonlySet<Shape> => {
    const together = asking.filter(({ id }) => isUnmet(id)).map(({ refs }) => refs.map(shapeWith));
    return new Set(together.filter((joined) => joined.some((shape) => shape !== joined[0])).flat());
  };
  return {
    sketch,
    geometry,
    at,
    points,
    lines: drawnLinesOf(sketch.entities, geometry, shapeOf, rounded),
    arcs: drawnArcsOf(sketch.entities, geometry, shapeOf),
    size,
    near: Math.max(SAME_PLACE, BY_HAND * size),
    axes,
    canStretch: ({ a, b }) => axes.some((axis) => at(a[axis]) !== at(b[axis])),
    shapeOf,
    rounded: [...rounded.keys()],
    sent: joinedBy(asked.constraints),
    shifted: joinedBy(asked.dimensions),
    placeName: placeNames(at),
  };
}

/** They are asked for often, and writing a number takes long: so it is done once for each point. */
function placeNames(at: ValueOf): Strokes["placeName"] {
  const places = new Map<SolverPoint, string>();
  return (point) => {
    const place = places.get(point) ?? `${at(point.x).toFixed(4)} ${at(point.y).toFixed(4)}`;
    places.set(point, place);
    return place;
  };
}
