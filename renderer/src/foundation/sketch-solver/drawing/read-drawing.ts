/*
 * Reads a sketch, with its geometry as it now stands, into one drawing. Points are first grouped
 * into shapes, which the lines, arcs and outlines then refer to. What doesn't hold yet is kept
 * apart: such constraints leave the sketch, while new sizes and the shapes they link are listed
 * separately.
 */
import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import type { Sketch, SketchConstraint, SketchDimension } from "#foundation/model/sketch/sketch.ts";

import { drawnShapes, type Shape } from "../problem/drawn-shapes.ts";
import type { SolverGeometry } from "../problem/solver-geometry.ts";
import type { SolverPoint } from "../problem/unknowns.ts";

import { discsOf } from "./discs.ts";
import type { Drawing, Strokes } from "./drawing.ts";
import { drawnArcsOf, drawnLinesOf } from "./drawn-sides.ts";
import { movingAxes } from "./moving-axes.ts";
import { outlinesOf } from "./outlines.ts";
import { boxAround, SAME_PLACE, widthOf } from "./places.ts";
import { withSectionAxes } from "./section-axes.ts";

const SMALLEST = 1e-3;
/** A share of a size: by so much, what is drawn by hand is hardly ever exact. */
const BY_HAND = 0.002;

/** `isUnmet` tells the constraints and dimensions that don't hold yet. */
export function drawingOf(asked: Sketch, geometry: SolverGeometry, isUnmet: (id: string) => boolean): Drawing {
  const at = geometry.unknowns.valueOf;
  const sketch = { ...asked, constraints: asked.constraints.filter(({ id }) => !isUnmet(id)) };
  const { entities, patterns = [] } = sketch;
  const shapes = drawnShapes(sketch);
  const pointsOf = (id: string): readonly string[] => entityPointIds(geometry.entities.get(id));
  // What a pattern repeats in a row is one shape with its copies.
  for (const { kind, sources, created } of patterns) {
    // Copies must be listed source by source, round after round: with two sources, curves 0, 2 and
    // 4 join the first.
    const curves = kind === "linear" ? created.map(pointsOf).filter((points) => points.length > 0) : [];
    for (const [i, copied] of curves.entries())
      shapes.join([...pointsOf(sources[i % sources.length] ?? ""), ...copied]);
  }
  const shapeOf = (pointId: string): Shape => shapes.of(pointId);
  // Copied points still belong to shapes, but are neither listed nor counted in the size.
  const copies = new Set(patterns.flatMap(({ created }) => created));
  const points = entities.flatMap(({ id, kind }) => {
    const point = kind === "point" && !copies.has(id) ? geometry.point(id) : undefined;
    return point ? [{ id, point, shape: shapeOf(id) }] : [];
  });
  const box = boxAround(points.map(({ point }) => geometry.position(point)));
  const size = Math.max(SMALLEST, widthOf(box, 0), widthOf(box, 1));
  // This needs the sketch as asked: without the unmet constraints, it could take one axis to be
  // enough.
  const axes = movingAxes(asked, isUnmet);
  /** Those that anything new asks of together. */
  const joinedBy = (asking: readonly (SketchConstraint | SketchDimension)[]): ReadonlySet<Shape> => {
    // What is asked within a single shape adds nothing here; a curve stands for the shape of its
    // first point.
    const news = asking.filter(({ id }) => isUnmet(id));
    const together = news.map(({ refs }) => refs.map((id) => shapeOf(pointsOf(id)[0] ?? id)));
    return new Set(together.filter((joined) => new Set(joined).size > 1).flat());
  };
  /** Writing a number takes long. */
  const names = new Map<SolverPoint, string>();
  // Up to a size of 10, `near` stays at 0.02; at 100 it is 0.2.
  const strokes: Strokes = {
    sketch,
    geometry,
    at,
    points,
    lines: drawnLinesOf({ sketch, geometry, shapeOf }),
    arcs: drawnArcsOf({ sketch, geometry, shapeOf }),
    size,
    near: Math.max(SAME_PLACE, BY_HAND * size),
    axes,
    // Compared exactly: where x alone moves, a line whose ends share their x can't stretch.
    canStretch: ({ a, b }) => axes.some((axis) => at(a[axis]) !== at(b[axis])),
    shapeOf,
    newSizes: asked.dimensions.filter(({ id }) => isUnmet(id)),
    sent: joinedBy(asked.constraints),
    shifted: joinedBy(asked.dimensions),
    placeName(point) {
      // Points at the same place to four decimals share a name, and a name once written is kept.
      const name = names.get(point) ?? `${at(point.x).toFixed(4)} ${at(point.y).toFixed(4)}`;
      names.set(point, name);
      return name;
    },
  };
  // Outlines are read from the strokes first, because the section axes need them; the lines found
  // with these then replace the earlier ones.
  const outlines = outlinesOf(strokes);
  return { ...strokes, lines: withSectionAxes(strokes, outlines), outlines, ...discsOf(strokes) };
}
